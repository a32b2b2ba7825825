import { isFree } from '../host/isFree.ts';

let last = 0;

/**
 * A free port for what will listen there again after it was off. Those that the system hands out by itself it also lends to
 * every connection that somebody opens, and so to others meanwhile. Of these each program has a hundred of its own.
 */
export async function lastingPort(): Promise<number> {
  last = (last + 1) % 100;
  const port = 20_000 + (process.pid % 120) * 100 + last;
  return (await isFree(port)) ? port : lastingPort();
}
