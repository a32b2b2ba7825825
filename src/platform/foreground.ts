/** Calls back whenever the register comes to the front again, until the answer is called. */
export function onForeground(run: () => void): () => void {
  if (typeof document === 'undefined') return () => {};
  const listener = () => {
    if (document.visibilityState === 'visible') run();
  };
  document.addEventListener('visibilitychange', listener);
  return () => document.removeEventListener('visibilitychange', listener);
}

let leaving: Promise<void> | undefined;
globalThis.addEventListener?.('pagehide', () => {
  leaving = new Promise((resolve) => addEventListener('pageshow', () => resolve(), { once: true }));
});

/**
 * Completes at once, but not in a page that is closed or loaded anew: it lives on for a moment, its requests fail, and
 * nobody would see what it makes of that.
 */
export const whileOpen = async (): Promise<void> => leaving;
