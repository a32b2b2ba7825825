/*
 * Drives the TCP host over real sockets on this machine, with the events of the page replaced by
 * functions that record, delay or never answer. What the page's side returns from tcpData decides
 * when a socket is read again, so the tests steer the flow through that promise. Each one listens
 * on port 0, which lets the system choose a free port.
 */
import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { createTcp } from './tcp.ts';

test('a connection that its page no longer waits for keeps no printer busy', async () => {
  const held = new Set<Socket>();
  const printer = createServer((socket) => {
    held.add(socket);
    socket.on('error', () => {}).on('close', () => held.delete(socket));
  }).listen(0, '127.0.0.1');
  await once(printer, 'listening');
  const { port } = printer.address() as { port: number };
  const tcp = createTcp({ tcpData: vi.fn(), tcpClosed: vi.fn(), tcpAccepted: vi.fn() });

  const connecting = tcp.connect('127.0.0.1', port, 5000);
  // The socket has no id yet, so closeAll can reach it only through the set of what is being
  // opened.
  tcp.closeAll();
  expect(await connecting).toEqual({ failed: 'ECONNABORTED' });
  // Time for a connection that got through all the same to arrive at the printer and close there.
  await sleep(100);
  expect(held.size).toBe(0);

  expect(await tcp.connect('127.0.0.1', port, 5000)).toEqual({ id: expect.any(Number) });
  tcp.closeAll();
  printer.close();
});

const silent = { tcpClosed: () => {}, tcpAccepted: () => {} };

/** How much a caller gets rid of until nobody takes more. */
async function pour(port: number): Promise<number> {
  const caller = connect(port, '127.0.0.1').on('error', () => {});
  let taken = 0;
  // Each million bytes that got rid of follows the last; an error ends it, and so do 200 rounds,
  // or 200 MB.
  const more = () => caller.write(Buffer.alloc(1_000_000), (error) => error || (++taken < 200 && more()));
  more();
  // Ends once 300 ms pass without another million taken.
  for (let before = -1; before < taken; await sleep(300)) before = taken;
  caller.destroy();
  return taken * 1_000_000;
}

test('while the page is behind, whoever sends to it has to wait', async () => {
  let read = 0;
  const tcp = createTcp({
    ...silent,
    tcpData: (_connection, bytes) => {
      read += bytes.length;
      // Never settles, so the socket stays paused after its first piece.
      return new Promise(() => {});
    },
  });
  const listener = await tcp.listen(0);
  if ('failed' in listener) throw new Error(listener.failed);
  const sent = await pour(listener.port);
  // What was sent may exceed what was read, since the system's buffers take some. Without the
  // pause it would run up to the 200 MB of pour.
  expect([read < 1_000_000, sent < 50_000_000]).toEqual([true, true]);
  tcp.closeAll();

  // What waited arrives in order, and the end after it.
  const said: string[] = [];
  const busy = createTcp({
    tcpAccepted: () => {},
    tcpData: async (_connection, bytes) => {
      said.push(Buffer.from(bytes).toString());
      // Slower than the bytes come, so the caller's end is there while pieces still wait.
      await sleep(5);
    },
    tcpClosed: () => void said.push('end'),
  });
  const next = await busy.listen(0);
  if ('failed' in next) throw new Error(next.failed);
  connect(next.port, '127.0.0.1').end('x'.repeat(300_000));
  await vi.waitFor(() => expect(said.at(-1)).toBe('end'));
  expect(said.slice(0, -1).join('')).toHaveLength(300_000);
  busy.closeAll();
});

test('a listener that waits for one device reads nothing of another', async () => {
  const tcpData = vi.fn();
  const tcpAccepted = vi.fn();
  const tcp = createTcp({ ...silent, tcpData, tcpAccepted });
  // The first address is not the caller's, and the second name cannot be looked up, which counts
  // as no address at all. 'localhost' has to be resolved before it matches.
  for (const [from, isHeard] of [
    ['192.0.2.7', false],
    ['nobody.invalid', false],
    ['127.0.0.1', true],
    ['localhost', true],
  ] as const) {
    const listener = await tcp.listen(0, from);
    if ('failed' in listener) throw new Error(listener.failed);
    const caller = connect(listener.port, '127.0.0.1').on('error', () => {});
    // Sent without waiting for the check of the address; the listener holds it back until the
    // caller is accepted.
    caller.write('hello');
    if (isHeard) await vi.waitFor(() => expect(tcpData).toHaveBeenCalled());
    else await new Promise((resolve) => caller.once('close', resolve));
    // The unary plus makes 1 or 0 of isHeard, and the name in front tells which row failed.
    expect([from, tcpAccepted.mock.calls.length, tcpData.mock.calls.length]).toEqual([from, +isHeard, +isHeard]);
    caller.destroy();
    tcpData.mockClear();
    tcpAccepted.mockClear();
  }
  tcp.closeAll();
});
