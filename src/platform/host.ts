import { createBirpc } from 'birpc';
import { create } from 'zustand';
import type { HostEvents, HostFunctions } from '../../host/functions.ts';
import { deserialize, serialize } from '../../host/wire.ts';

export const useHostStore = create<{ state: 'connecting' | 'open' | 'elsewhere' }>(() => ({ state: 'connecting' }));

type Handlers = { [Name in keyof HostEvents]: Set<HostEvents[Name]> };
const handlers: Handlers = {
  networkChanged: new Set(),
  tcpData: new Set(),
  tcpClosed: new Set(),
  tcpAccepted: new Set(),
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
  tcpData: report('tcpData'),
  tcpClosed: report('tcpClosed'),
  tcpAccepted: report('tcpAccepted'),
};

let functions: HostFunctions | undefined;

/** The host's functions. A call fails at once when the connection is down or breaks. */
export function host(): HostFunctions {
  if (!functions) throw new Error('host unreachable');
  return functions;
}

/** Hands over the host's functions without a page: in tests, made in-process or played. */
export function useHostFunctions(given: HostFunctions): void {
  functions = given;
}

let socket: WebSocket | undefined;
let receive: (data: Uint8Array) => void = () => {};

/** Connects the page to the host that served it, again and again until another page takes the register. */
export function connectHost(): void {
  const remote = createBirpc<HostFunctions, HostEvents>(hostEvents, {
    post: (data) => {
      const target = socket;
      // The first calls of a page come before its connection is open.
      if (target?.readyState === WebSocket.CONNECTING) target.addEventListener('open', () => target.send(data));
      else if (target?.readyState === WebSocket.OPEN) target.send(data);
      else throw new Error('host unreachable');
    },
    on: (handler) => {
      receive = handler;
    },
    serialize,
    deserialize,
    timeout: -1, // a card payment may take minutes
  });
  functions = remote;

  const open = () => {
    const next = new WebSocket(`ws://${location.host}/host`);
    next.binaryType = 'arraybuffer';
    socket = next;
    next.onopen = () => useHostStore.setState({ state: 'open' });
    next.onmessage = ({ data }) => receive(new Uint8Array(data));
    next.onclose = ({ code }) => {
      remote.$rejectPendingCalls(({ reject }) => reject(new Error('host connection lost')));
      useHostStore.setState({ state: code === 4001 ? 'elsewhere' : 'connecting' });
      if (code !== 4001) setTimeout(open, 250);
    };
  };
  open();
}
