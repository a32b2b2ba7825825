import { after, type Stop } from '../platform/clock.ts';

/** Runs when what is drawn now has been painted: on a hidden page, once somebody looks at it. */
export function oncePainted(run: () => void): Stop {
  let stop = () => {};
  // A frame calls before it is painted.
  const frame = requestAnimationFrame(() => {
    stop = after(0, run);
  });
  return () => {
    cancelAnimationFrame(frame);
    stop();
  };
}
