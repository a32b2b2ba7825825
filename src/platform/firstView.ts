import type { Stop } from './clock.ts';

let drawing: Promise<void> | undefined;

/**
 * Nobody can do anything before the first view is there, so whatever else the register begins with comes behind it. The
 * answer tells that it has been drawn.
 */
export function drawFirstView(): Stop {
  let tell: Stop = () => {};
  drawing = new Promise((resolve) => {
    tell = () => {
      drawing = undefined;
      resolve();
    };
  });
  return tell;
}

/** Ends when the first view has been drawn; undefined when there is nothing to wait for. */
export const firstViewDrawn = (): Promise<void> | undefined => drawing;
