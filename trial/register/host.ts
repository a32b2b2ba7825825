import type { Life } from './life.ts';

const WAIT_MS = 5000;

/** The program beside the register. Without it there is neither disk nor device nor service, but the register lives on. */
export interface Host {
  isAway: boolean;
  /** How often it came back: what it held open before is closed. */
  returns: number;
  comeBack(): void;
  /** Waits for it in the order of the calls, but not for long. */
  reach(life: Life): Promise<void>;
}

/** `isSent`: it had the call, and may have carried it out. */
export const hostLost = (isSent = false) =>
  Object.assign(new Error('host connection lost'), { name: 'HostLost', isSent });

export function createHost(): Host {
  const waiting = new Set<() => void>();
  const host: Host = {
    isAway: false,
    returns: 0,
    comeBack: () => {
      if (host.isAway) host.returns += 1;
      host.isAway = false;
      for (const proceed of waiting) proceed();
      waiting.clear();
    },
    reach: async (life) => {
      if (!host.isAway) return;
      await new Promise<void>((resolve, reject) => {
        const stopWaiting = life.after(WAIT_MS, () => {
          waiting.delete(proceed);
          reject(hostLost());
        });
        const proceed = () => {
          stopWaiting();
          resolve();
        };
        waiting.add(proceed);
        life.onEnd(() => waiting.delete(proceed));
      });
    },
  };
  return host;
}
