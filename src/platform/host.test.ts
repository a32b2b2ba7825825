/*
 * Runs a real host in this process and drives the page's modules against it through a WebSocket,
 * over restarts and a takeover. The tests share `host` and `dataDir` and depend on their order:
 * the first calls `connectHost`, and the second goes on with that connection. Each restart takes
 * the port in `location` and the same data directory, so the page finds the host again and the
 * host finds what was stored.
 */
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { lastingPort } from '../../demo/lastingPort.ts';
import { quickClock } from '../../fixtures/quickClock.ts';
import { startHost } from '../../host/host.ts';
import { setClock } from './clock.ts';
import { credentials } from './credentials.ts';
import { connectHost, useHostStore } from './host.ts';
import { storage } from './storage.ts';
import { connectTcp, listenTcp } from './tcp.ts';

// The page's side, as in a browser: its only way to the host is the connection.
let dataDir: string;
let host: Awaited<ReturnType<typeof startHost>>;
const start = (port: number) => startHost({ port, dataDir, pageDir: 'src', service: 'http://127.0.0.1:9' });
beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'register-'));
  host = await start(await lastingPort());
  // The page builds its addresses from `location.host` at every attempt, so this has to stand
  // before `connectHost` is called.
  vi.stubGlobal('location', new URL(host.url));
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(url: string) {
        super(url, { origin: host.url });
        this.on('error', () => {}); // as in a browser, where it closes and that is all
      }
    },
  );
});
afterAll(async () => {
  await host.close();
  await rm(dataDir, { recursive: true });
});

test('without a host for some seconds somebody has to see to it, at start too', async () => {
  const { port } = location;
  // Set before `connectHost`, which starts the first wait. `isMissing` turns true after 5000 ms of
  // this clock, while `vi.waitFor` gives up after one real second by default.
  setClock(quickClock(20));
  await host.close();
  connectHost();
  // The first round has no host from the start, the second loses one that was connected.
  for (let time = 0; time < 2; time++) {
    expect(useHostStore.getState().isMissing).toBe(false);
    await vi.waitFor(() => expect(useHostStore.getState().isMissing).toBe(true));
    host = await start(Number(port));
    await vi.waitFor(() => expect(useHostStore.getState()).toMatchObject({ isMissing: false, state: 'open' }));
    // Not after the second round, because the next test needs a running host.
    if (time === 0) await host.close();
  }
  setClock();
});

test('the page keeps the register over a restart of the host, and loses it to a newer page', async () => {
  await storage.change({ ticket: 'Zopf', gone: null });
  await credentials.set('auth_token', 'secret');

  const device = createServer((socket) => socket.on('error', () => {})).listen(0, '127.0.0.1');
  await once(device, 'listening');
  const { port } = device.address() as { port: number };
  const ended = vi.fn();
  const connection = await connectTcp('127.0.0.1', port, 1000, { onClose: ended });
  const heard = vi.fn();
  const listener = await listenTcp(await lastingPort(), () => ({
    onData: (bytes) => heard(Buffer.from(bytes).toString()),
  }));

  await host.close();
  await vi.waitFor(() => expect(ended).toHaveBeenCalledExactlyOnceWith('ECONNRESET'));
  await expect(connection.write(new Uint8Array(1))).rejects.toMatchObject({ code: 'ENOTCONN' });
  // This read and the blob below begin while there is no host and are awaited only after the
  // restart: a call waits up to 5000 ms for the connection.
  const read = storage.get('ticket');
  // Seven characters, eight bytes in UTF-8, a million times: about 8 MB.
  const long = 'Zürich '.repeat(1_000_000);
  const written = storage.setBlob('long', new Blob([long]));
  host = await start(Number(location.port));
  expect([await read, await credentials.get('auth_token')]).toEqual(['Zopf', 'secret']);
  await written;
  expect((await (await storage.getBlob('long'))?.text()) === long).toBe(true);
  expect(await storage.getBlob('gone')).toBeNull();
  // Tried again as a whole: until the restarted host listens on the port, the connection is
  // refused and `once` rejects.
  await vi.waitFor(async () => {
    const caller = connect(listener.port, '127.0.0.1');
    await once(caller, 'connect');
    caller.end('RING');
  });
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith('RING'));
  listener.close();
  device.close();

  // Another page id takes the register. The first page's socket closes with code 4001, so it does
  // not connect again, and its later calls are rejected.
  const newer = new WebSocket(`${host.url.replace('http', 'ws')}/host?page=newer`, { origin: host.url });
  await vi.waitFor(() => expect(useHostStore.getState().state).toBe('elsewhere'));
  await expect(storage.set('ticket', 'old')).rejects.toThrow();
  await expect(storage.setBlob('long', new Blob())).rejects.toThrow();
  newer.close();
});
