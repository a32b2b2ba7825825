import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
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
  tcp.closeAll();
  expect(await connecting).toEqual({ failed: 'ECONNABORTED' });
  await sleep(100);
  expect(held.size).toBe(0);

  expect(await tcp.connect('127.0.0.1', port, 5000)).toEqual({ id: expect.any(Number) });
  tcp.closeAll();
  printer.close();
});
