import { networkInterfaces } from 'node:os';

export interface NetworkState {
  /** The register has an address in a network, or needs none since the service runs on it. */
  connected: boolean;
  /** Absent: nobody knows. */
  internetReachable?: boolean;
  /** The register's own IPv4 address. */
  address?: string;
}

/** Addresses that a device gives itself when no network gives it one. */
const SELF_GIVEN = /^(169\.254\.|fe80:)/i;
const THIS_DEVICE = /^https?:\/\/(localhost|127\.[\d.]+|\[::1\])(:|\/|$)/i;

export function networkState(service = '', ownAddress?: string): NetworkState {
  const own = Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ internal, address }) => !internal && !SELF_GIVEN.test(address));
  const address = ownAddress ?? own.find(({ family }) => family === 'IPv4')?.address;
  return { connected: own.length > 0 || THIS_DEVICE.test(service), ...(address && { address }) };
}

/** Node reports no changes by itself, so this looks every second. */
export function watchNetwork(look: () => NetworkState, report: (state: NetworkState) => void): () => void {
  let last = JSON.stringify(look());
  const timer = setInterval(() => {
    const state = look();
    const text = JSON.stringify(state);
    if (text === last) return;
    last = text;
    report(state);
  }, 1000);
  timer.unref();
  return () => clearInterval(timer);
}
