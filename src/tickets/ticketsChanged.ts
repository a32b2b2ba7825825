type Listener = () => void;

const listeners = new Set<Listener>();

/** Hears when this register has voided or refunded something; answers with what ends that. */
export function onTicketsChanged(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function tellTicketsChanged(): void {
  for (const listener of listeners) listener();
}
