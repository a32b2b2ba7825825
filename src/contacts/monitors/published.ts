export interface Published<Value> {
  get: () => Value;
  /** Tells everybody, also when the value repeats. */
  set: (value: Value) => void;
  /** Hears the value at once and at every change, until the answer is called. */
  on: (listener: (value: Value) => void) => () => void;
}

/** How a monitor is doing, for whoever wants to show it. A listener that fails keeps nothing from the others. */
export function published<Value>(initial: Value): Published<Value> {
  let current = initial;
  const listeners = new Set<(value: Value) => void>();
  const tell = (listener: (value: Value) => void) => {
    try {
      listener(current);
    } catch {
      // It is told the next state all the same.
    }
  };
  return {
    get: () => current,
    set: (value) => {
      current = value;
      for (const listener of listeners) tell(listener);
    },
    on: (listener) => {
      listeners.add(listener);
      tell(listener);
      return () => void listeners.delete(listener);
    },
  };
}
