import { after } from '../../platform/clock.ts';
import type { BonRenderer } from '../../platform/modules/bonRenderer.ts';

/** An image that takes longer is none: the text prints. */
const LIMIT_MS = 5000;

interface Answer {
  id: number;
  base64?: string;
  error?: string;
}

/** Draws in a worker with the browser's own canvas; undefined where there is none. */
export function createBrowserRenderer(): BonRenderer | undefined {
  if (typeof Worker === 'undefined' || typeof OffscreenCanvas === 'undefined') return undefined;
  let worker: Worker | undefined;
  const waiting = new Map<number, (answer: Answer) => void>();
  let last = 0;

  /** The next image gets a worker of its own. */
  function giveUp(error: string): void {
    worker?.terminate();
    worker = undefined;
    for (const [id, answer] of waiting) answer({ id, error });
  }

  function start(): Worker {
    const started = new Worker(new URL('./drawingWorker.ts', import.meta.url), { type: 'module' });
    started.onmessage = ({ data }: MessageEvent<Answer>) => waiting.get(data.id)?.(data);
    started.onerror = ({ message }) => giveUp(message || 'the worker does not start');
    return started;
  }

  return {
    renderRows: (json) =>
      new Promise((resolve, reject) => {
        const id = ++last;
        const stopLimit = after(LIMIT_MS, () => giveUp('drawing takes too long'));
        waiting.set(id, ({ base64, error }) => {
          waiting.delete(id);
          stopLimit();
          if (base64 === undefined) reject(new Error(error));
          else resolve({ base64 });
        });
        worker ??= start();
        worker.postMessage({ id, json });
      }),
  };
}
