import { sleep } from '../../platform/clock.ts';

/*
 * In the middle of its day close a terminal takes no card, and a new connection would cut the close off.
 */

/** The close that runs now. */
let running: Promise<void> | undefined;

const LONGEST_MS = 60_000;

/** Waits for a day close that has begun; not for ever, since the terminal itself says best what is wrong with it. */
export const dayCloseEnded = async (): Promise<void> => {
  if (running) await Promise.race([running, sleep(LONGEST_MS)]);
};

/** Marks a day close as running; the answer ends it. */
export function beginDayClose(): () => void {
  let end = () => {};
  const close = new Promise<void>((resolve) => {
    end = resolve;
  });
  running = close;
  return () => {
    end();
    if (running === close) running = undefined;
  };
}
