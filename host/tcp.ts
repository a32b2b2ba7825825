import { lookup } from 'node:dns/promises';
import { createServer, type Server, Socket } from 'node:net';
import type { HostEvents } from './wire.ts';

/** What a call that can fail in the ordinary course answers: nothing, or the system's code. */
export type Failure = { failed: string };

/** IPv4 callers come as "::ffff:192.168.1.20". */
const plainAddress = (address = ''): string => address.replace(/^::ffff:/i, '');

/** Whether somebody calls from this address or name. */
async function isCalledFrom(device: string, { remoteAddress }: Socket): Promise<boolean> {
  const known = await lookup(plainAddress(device), { all: true }).catch(() => []);
  return known.some(({ address }) => address === plainAddress(remoteAddress));
}

/** More than any device opens at once. */
const MOST_CALLERS = 50;

export function createTcp(events: Pick<HostEvents, 'tcpData' | 'tcpClosed' | 'tcpAccepted'>) {
  const sockets = new Map<number, Socket>();
  const servers = new Map<number, Server>();
  /** What is being opened. The page that waits for it may go before it is. */
  const opening = new Set<() => void>();
  let last = 0;

  const keep = (socket: Socket): number => {
    const id = ++last;
    sockets.set(id, socket);
    socket.setNoDelay();
    // A device that was switched off says nothing; on a line that is silent for hours, only this finds out.
    socket.setKeepAlive(true, 30_000);
    let error: string | undefined;
    // While the page is behind, the other side has to wait: what it sends would fill the memory.
    socket.on('data', async (bytes) => {
      socket.pause();
      try {
        await events.tcpData(id, bytes);
      } catch (reason) {
        console.error('[Host] The page could not read a device:', reason instanceof Error ? reason.message : reason);
      }
      socket.resume();
    });
    socket.on('error', (reason: NodeJS.ErrnoException) => {
      error = reason.code ?? reason.message;
    });
    socket.on('close', () => {
      if (sockets.delete(id)) events.tcpClosed(id, error);
    });
    return id;
  };

  return {
    connect: (host: string, port: number, timeoutMs: number): Promise<{ id: number } | Failure> =>
      new Promise((resolve) => {
        const socket = new Socket();
        const settled = () => {
          clearTimeout(timer);
          opening.delete(abandon);
        };
        const fail = (code: string) => {
          settled();
          socket.destroy();
          resolve({ failed: code });
        };
        const abandon = () => fail('ECONNABORTED');
        const timer = setTimeout(fail, timeoutMs, 'ETIMEDOUT');
        opening.add(abandon);
        socket.once('error', (error: NodeJS.ErrnoException) => fail(error.code ?? error.message));
        socket.connect(port, host, () => {
          settled();
          socket.removeAllListeners('error');
          resolve({ id: keep(socket) });
        });
      }),
    /** Given a device's address or name, nobody else is read. */
    listen: (port: number, device?: string): Promise<{ id: number; port: number } | Failure> =>
      new Promise((resolve) => {
        const id = ++last;
        const server = createServer({ pauseOnConnect: true }, async (socket) => {
          socket.on('error', () => {});
          const isExpected = !device || (await isCalledFrom(device, socket));
          if (isExpected && servers.has(id)) {
            events.tcpAccepted(id, keep(socket));
            socket.resume();
          } else socket.destroy();
        });
        server.maxConnections = MOST_CALLERS;
        server.on('error', (error: NodeJS.ErrnoException) => resolve({ failed: error.code ?? error.message }));
        server.listen(port, () => {
          servers.set(id, server);
          const address = server.address();
          resolve({ id, port: typeof address === 'object' && address ? address.port : port });
        });
      }),
    /** Answers once the system has taken all bytes. */
    write: (id: number, bytes: Uint8Array): Promise<Failure | null> =>
      new Promise((resolve) => {
        const socket = sockets.get(id);
        if (!socket) return resolve({ failed: 'ENOTCONN' });
        socket.write(bytes, (error) =>
          resolve(error ? { failed: (error as NodeJS.ErrnoException).code ?? error.message } : null),
        );
      }),
    /** Closes a connection or a listener. At once: what was not yet sent is thrown away. */
    close: async (id: number, atOnce = false): Promise<void> => {
      servers.get(id)?.close();
      servers.delete(id);
      const socket = sockets.get(id);
      if (atOnce) socket?.destroy();
      else socket?.end();
    },
    closeAll: (): void => {
      for (const abandon of opening) abandon();
      for (const server of servers.values()) server.close();
      for (const socket of sockets.values()) socket.destroy();
      servers.clear();
      sockets.clear();
    },
  };
}
