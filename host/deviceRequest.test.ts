/*
 * Runs real servers on loopback that misbehave, to pin down how a request to a device ends: with
 * which failure code, and whether it is reported as sent. Failures come back as values, not as
 * exceptions.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { type AddressInfo, createServer as createTcpServer, type Server, type Socket } from 'node:net';
import { expect, test } from 'vitest';
import { deviceRequest } from './deviceRequest.ts';

test('a device whose answer never ends is given up before it fills the memory', async () => {
  const device = createServer((_, answer) => {
    // Each finished write starts the next, so the answer has no end until an error stops it.
    const more = () => answer.write(Buffer.alloc(1_000_000), (error) => error || more());
    more();
  }).listen(0, '127.0.0.1');
  await once(device, 'listening');
  const { port } = device.address() as { port: number };
  const asked = deviceRequest({ method: 'GET', url: `http://127.0.0.1:${port}/`, timeoutMs: 20_000 });
  expect(await asked).toMatchObject({ failed: 'EMSGSIZE' });
  device.closeAllConnections();
  device.close();
});

test.for<[name: string, protocol: string, takes: (socket: Socket) => unknown, failure: object]>([
  ['says nothing', 'http', () => {}, { failed: 'ETIMEDOUT', isSent: true }],
  ['says nothing, and so never agrees on a cipher', 'https', () => {}, { failed: 'ETIMEDOUT' }],
  ['ends once it has all', 'http', (it) => it.on('data', () => it.destroy()), { failed: 'ECONNRESET', isSent: true }],
])(
  'whether a device has the request that it leaves unanswered: one that %s (%s)',
  async ([, protocol, takes, failure]) => {
    // Without a listener, a reset from the other end would be an uncaught error.
    const device: Server = createTcpServer((socket) => takes(socket.on('error', () => {}))).listen(0, '127.0.0.1');
    await once(device, 'listening');
    const url = `${protocol}://127.0.0.1:${(device.address() as AddressInfo).port}/`;
    // toEqual also fails on an isSent too many, so the https case proves that a request stuck in
    // the handshake is not reported as sent.
    expect(await deviceRequest({ method: 'POST', url, body: 'job', timeoutMs: 300, connectMs: 200 })).toEqual(failure);
    device.close();
  },
);
