import { host, onHostEvent } from './host.ts';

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
  const stopData = onHostEvent('tcpData', (connection, bytes) => {
    if (connection === id) onData?.(bytes);
  });
  const stopClosed = onHostEvent('tcpClosed', (connection, error) => {
    if (connection !== id) return;
    stopData();
    stopClosed();
    onClose?.(error);
  });
  return {
    write: async (bytes) => {
      const failure = await host().tcpWrite(id, bytes);
      if (failure) throw new TcpError(failure.failed);
    },
    close: (atOnce) =>
      void host()
        .tcpClose(id, atOnce)
        .catch(() => {}),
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

/** Listens on a port; each caller gets its handlers from `accept`. Rejects with a `TcpError`. */
export async function listenTcp(
  port: number,
  accept: (connection: TcpConnection, address: string) => TcpHandlers,
): Promise<{ port: number; close(): void }> {
  const answer = await host().tcpListen(port);
  if ('failed' in answer) throw new TcpError(answer.failed);
  const stop = onHostEvent('tcpAccepted', (listener, id, address) => {
    if (listener !== answer.id) return;
    const handlers: TcpHandlers = {};
    const connection = attach(id, {
      onData: (bytes) => handlers.onData?.(bytes),
      onClose: (error) => handlers.onClose?.(error),
    });
    Object.assign(handlers, accept(connection, address));
  });
  return {
    port: answer.port,
    close: () => {
      stop();
      void host()
        .tcpClose(answer.id)
        .catch(() => {});
    },
  };
}
