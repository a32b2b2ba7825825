import { networkInterfaces } from 'node:os';

export interface NetworkState {
  /** Some interface beside the loopback has an address. */
  connected: boolean;
  /** Absent: nobody knows. */
  internetReachable?: boolean;
  /** The register's own IPv4 address. */
  address?: string;
}

export function networkState(): NetworkState {
  const own = Object.values(networkInterfaces())
    .flat()
    .filter((address) => address && !address.internal);
  const address = own.find((entry) => entry?.family === 'IPv4')?.address;
  return { connected: own.length > 0, ...(address && { address }) };
}

/** Node reports no changes by itself, so this looks every second. */
export function watchNetwork(report: (state: NetworkState) => void): () => void {
  let last = JSON.stringify(networkState());
  const timer = setInterval(() => {
    const state = networkState();
    const text = JSON.stringify(state);
    if (text === last) return;
    last = text;
    report(state);
  }, 1000);
  timer.unref();
  return () => clearInterval(timer);
}
