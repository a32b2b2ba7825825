const running = new Set<string>();

/** Work on an order begins once at a time, from the tap on: a second tap would send, print or cancel once more. */
export async function oneAtATime(orderId: string, work: () => unknown): Promise<void> {
  if (running.has(orderId)) return;
  running.add(orderId);
  try {
    await work();
  } finally {
    running.delete(orderId);
  }
}
