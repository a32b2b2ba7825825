import { sleep } from './clock.ts';

/** Repeats a failed read until it succeeds: for what must not be taken as absent because of one bad read. */
export async function surely<Value>(read: () => Promise<Value>): Promise<Value> {
  for (;;) {
    try {
      return await read();
    } catch {
      await sleep(500);
    }
  }
}
