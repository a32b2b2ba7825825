import type { NetworkState } from '../../host/network.ts';
import { host, onHostEvent } from './host.ts';

export type { NetworkState };

export const networkState = (): Promise<NetworkState> => host().networkState();

/** Reports the state now and at every change, until the answer is called. */
export function watchNetwork(report: (state: NetworkState) => void): () => void {
  let changed = false;
  const stop = onHostEvent('networkChanged', (state) => {
    changed = true;
    report(state);
  });
  networkState().then(
    (state) => {
      if (!changed) report(state);
    },
    () => {},
  );
  return () => {
    changed = true;
    stop();
  };
}
