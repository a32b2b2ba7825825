import { after, type Stop } from './clock.ts';
import { host, onHostEvent, useHostStore } from './host.ts';

/** A failure of the connection; `code` is the system's, such as "ECONNREFUSED", or "ETIMEDOUT". */
export class TcpError extends Error {
  readonly code: string;
  constructor(code: string) {
    super(code);
    this.code = code;
  }
}

export interface TcpConnection {
  /** Resolves once the system has taken all bytes; rejects with a `TcpError`. */
  write(bytes: Uint8Array): Promise<void>;
  /** Closes in order; `atOnce` throws away what was not yet sent. */
  close(atOnce?: boolean): void;
}

export interface TcpHandlers {
  onData?: (bytes: Uint8Array) => void;
  /** Once, however it ends; `error` is absent after an orderly end. */
  onClose?: (error?: string) => void;
}

function attach(id: number, { onData, onClose }: TcpHandlers): TcpConnection {
  let ended = false;
  const stops = [
    onHostEvent('tcpData', (connection, bytes) => {
      if (connection === id) onData?.(bytes);
    }),
    onHostEvent('tcpClosed', (connection, error) => {
      if (connection === id) end(error);
    }),
    // The host closes what belongs to a page when it loses the page, and a new host knows nothing of it.
    useHostStore.subscribe(({ state }) => {
      if (state !== 'open') end('ECONNRESET');
    }),
  ];
  function end(error?: string) {
    ended = true;
    for (const stop of stops) stop();
    onClose?.(error);
  }
  return {
    write: async (bytes) => {
      const failure = ended ? { failed: 'ENOTCONN' } : await host().tcpWrite(id, bytes);
      if (failure) throw new TcpError(failure.failed);
    },
    close: (atOnce) => {
      if (!ended) void (async () => host().tcpClose(id, atOnce))().catch(() => {});
    },
  };
}

/** Opens a connection to a device; rejects with a `TcpError`. */
export async function connectTcp(
  address: string,
  port: number,
  timeoutMs: number,
  handlers: TcpHandlers = {},
): Promise<TcpConnection> {
  const answer = await host().tcpConnect(address, port, timeoutMs);
  if ('failed' in answer) throw new TcpError(answer.failed);
  return attach(answer.id, handlers);
}

const LISTEN_AGAIN_MS = 1000;

/**
 * Listens on a port, also after a restart of the host; each caller gets its handlers from `accept`. Given a device's
 * address or name, nobody else is heard. Rejects with a `TcpError`.
 */
export async function listenTcp(
  port: number,
  accept: (connection: TcpConnection) => TcpHandlers,
  device?: string,
): Promise<{ port: number; close(): void }> {
  let current = await host().tcpListen(port, device);
  if ('failed' in current) throw new TcpError(current.failed);
  const listened = current.port;

  let closed = false;
  let stopTimer: Stop = () => {};
  const listenAgain = async () => {
    const answer = await host()
      .tcpListen(listened, device)
      .catch(() => undefined);
    // Without an answer the host is gone again; its return brings the next try.
    if (!answer) return;
    current = answer;
    if ('id' in current && closed) await host().tcpClose(current.id);
    if ('failed' in current && !closed) stopTimer = after(LISTEN_AGAIN_MS, listenAgain);
  };
  const stopWatching = useHostStore.subscribe(({ state }, before) => {
    if (state === before.state) return;
    stopTimer();
    if (state === 'open') void listenAgain();
  });
  const stopAccepting = onHostEvent('tcpAccepted', (listener, id) => {
    if ('failed' in current || listener !== current.id) return;
    const handlers: TcpHandlers = {};
    const connection = attach(id, {
      onData: (bytes) => handlers.onData?.(bytes),
      onClose: (error) => handlers.onClose?.(error),
    });
    Object.assign(handlers, accept(connection));
  });
  return {
    port: listened,
    close: () => {
      closed = true;
      stopTimer();
      stopWatching();
      stopAccepting();
      if ('id' in current)
        void host()
          .tcpClose(current.id)
          .catch(() => {});
    },
  };
}
