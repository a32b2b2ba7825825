import { createBirpc } from 'birpc';
import { create } from 'zustand';
import type { DiskState } from '../../host/disk.ts';
import type { HostFunctions } from '../../host/functions.ts';
import { deserialize, type HostEvents, serialize } from '../../host/wire.ts';
import { after } from './clock.ts';

interface HostConnection {
  /** "elsewhere": another page holds the register. This one sends nothing more, and takes it back only by loading anew. */
  state: 'connecting' | 'open' | 'elsewhere';
  /** There has been no host for so long that somebody has to see to it. */
  isMissing: boolean;
  disk: DiskState;
}

export const useHostStore = create<HostConnection>(() => ({ state: 'connecting', isMissing: false, disk: 'working' }));

type Handlers = { [Name in keyof HostEvents]: Set<HostEvents[Name]> };
const handlers: Handlers = {
  networkChanged: new Set(),
  diskChanged: new Set([(disk) => useHostStore.setState({ disk })]),
  tcpData: new Set(),
  tcpClosed: new Set(),
  tcpAccepted: new Set(),
  updateProgress: new Set(),
};

/** Registers a handler for what the host reports; the answer ends it. */
export function onHostEvent<Name extends keyof HostEvents>(name: Name, handler: HostEvents[Name]): () => void {
  handlers[name].add(handler);
  return () => void handlers[name].delete(handler);
}

const report =
  <Name extends keyof HostEvents>(name: Name) =>
  (...values: Parameters<HostEvents[Name]>): void => {
    for (const handler of handlers[name]) (handler as (...values: Parameters<HostEvents[Name]>) => void)(...values);
  };

/** Takes the host's reports. A test gives these to the host functions that it makes in-process. */
export const hostEvents: HostEvents = {
  networkChanged: report('networkChanged'),
  diskChanged: report('diskChanged'),
  tcpData: report('tcpData'),
  tcpClosed: report('tcpClosed'),
  tcpAccepted: report('tcpAccepted'),
  updateProgress: report('updateProgress'),
};

const hostLost = (message: string, isSent = false): Error =>
  Object.assign(new Error(message), { name: 'HostLost', isSent });

/** Whether a call failed because there is no host, and not by what the host did. */
export const isHostLost = (error: unknown): boolean => error instanceof Error && error.name === 'HostLost';

/** Whether the host had the call when it was lost: it may have carried it out. */
export const hadHostCall = (error: unknown): boolean => isHostLost(error) && !!(error as { isSent?: boolean }).isSent;

let functions: HostFunctions | undefined;

/**
 * The host's functions. A call waits some seconds for the connection, and fails at once when that breaks before the
 * answer: then nobody knows whether it was carried out.
 */
export function host(): HostFunctions {
  if (!functions) throw hostLost('host unreachable');
  return functions;
}

/** Hands over the host's functions without a page: in tests, made in-process or played. */
export function useHostFunctions(given: HostFunctions): void {
  functions = given;
}

const CONNECT_AGAIN_MS = 250;
const WAIT_FOR_HOST_MS = 5000;
const TAKEN_OVER = 'register open elsewhere';

/** Waits until the page holds the register; fails when it never will, or not soon. */
function whenOpen(): Promise<void> {
  const { state } = useHostStore.getState();
  if (state === 'open') return Promise.resolve();
  if (state === 'elsewhere') return Promise.reject(hostLost(TAKEN_OVER));
  return new Promise((resolve, reject) => {
    const stopTimer = after(WAIT_FOR_HOST_MS, () => settle(hostLost('host unreachable')));
    const stopWatching = useHostStore.subscribe((next) => {
      if (next.state !== 'connecting') settle(next.state === 'elsewhere' ? hostLost(TAKEN_OVER) : undefined);
    });
    function settle(failure?: Error) {
      stopTimer();
      stopWatching();
      if (failure) reject(failure);
      else resolve();
    }
  });
}

async function askForStored(key: string, request?: RequestInit): Promise<Response> {
  // Requests without credentials, as those to the service are, wait for each other: of a service that hangs, six are enough.
  const credentials = 'same-origin';
  const answer = await fetch(`http://${location.host}/stored/${encodeURIComponent(key)}`, { ...request, credentials });
  if (!answer.ok) throw new Error(`The host answers ${answer.status} for ${key}`);
  return answer;
}

/** Long texts go apart from the connection: the browser moves a blob beside the page's own work. */
const apart: Pick<HostFunctions, 'readBlob' | 'writeBlob'> = {
  readBlob: async (key) => {
    const answer = await askForStored(key);
    return answer.status === 204 ? null : answer.blob();
  },
  writeBlob: async (key, text) => {
    await askForStored(key, { method: 'PUT', body: text, headers: { 'Content-Type': 'application/octet-stream' } });
  },
};

/** Connects the page to the host that served it, again and again until another page takes the register. */
export function connectHost(): void {
  // Made at each load, so that the host can tell a page that comes back from one that begins.
  const page = crypto.randomUUID();
  let socket: WebSocket | undefined;
  let receive: (data: Uint8Array) => void = () => {};
  const remote = createBirpc<HostFunctions, HostEvents>(hostEvents, {
    post: (data) => socket?.send(data),
    on: (handler) => {
      receive = handler;
    },
    serialize,
    deserialize,
    timeout: -1, // a card payment may take minutes
  });
  functions = new Proxy(apart as HostFunctions, {
    get:
      (ownWays, name: keyof HostFunctions) =>
      async (...values: never[]) => {
        await whenOpen();
        return ((ownWays[name] ?? remote[name]) as (...values: never[]) => unknown)(...values);
      },
  });

  let stopWaiting = () => {};
  const waitForHost = () => {
    stopWaiting = after(WAIT_FOR_HOST_MS, () => useHostStore.setState({ isMissing: true }));
  };
  waitForHost();

  const open = () => {
    const next = new WebSocket(`ws://${location.host}/host?page=${page}`);
    next.binaryType = 'arraybuffer';
    socket = next;
    next.onmessage = ({ data }) => {
      if (typeof data !== 'string') return receive(new Uint8Array(data));
      stopWaiting();
      useHostStore.setState({ state: 'open', isMissing: false });
    };
    next.onclose = ({ code }) => {
      const elsewhere = code === 4001;
      if (useHostStore.getState().state === 'open') waitForHost();
      useHostStore.setState({ state: elsewhere ? 'elsewhere' : 'connecting' });
      remote.$rejectPendingCalls(({ reject }) => reject(hostLost('host connection lost', true)));
      if (!elsewhere) after(CONNECT_AGAIN_MS, open);
    };
  };
  open();
}
