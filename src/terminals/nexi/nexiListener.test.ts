import { type AddressInfo, connect, createServer } from 'node:net';
import { afterEach, expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { getNexiListenerStatus, startNexiListener, stopNexiListener } from './nexiListener.ts';
import { frame, makeFrameReader } from './opiFrame.ts';

afterEach(stopNexiListener);

async function freePort(): Promise<number> {
  const server = createServer();
  await new Promise<void>((resolve) => server.listen(0, resolve));
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}

/** Sends a message as the terminal does; undefined when the connection was closed without an answer. */
const say = (port: number, message: string): Promise<string | undefined> =>
  new Promise((resolve) => {
    const socket = connect(port, '127.0.0.1', () => socket.write(frame(message)));
    socket.on(
      'data',
      makeFrameReader(
        (answer) => resolve(answer) ?? socket.end(),
        () => {},
      ),
    );
    socket.on('error', () => {}).on('close', () => resolve(undefined));
  });

const hello = '<DeviceRequest OutDeviceTarget="CashierDisplay"><TextLine>Karte</TextLine></DeviceRequest>';

test('only the terminal is answered, also when its address changes', async ({ service: _ }) => {
  const port = await freePort();
  startNexiListener(port, 'Kasse 1', '127.0.0.1');
  await expect.poll(() => say(port, hello)).toContain('WorkstationID="Kasse 1"');
  startNexiListener(port, 'Kasse 2', '192.168.1.20');
  await expect.poll(() => say(port, hello)).toBeUndefined();
  startNexiListener(port, undefined, 'localhost');
  await expect.poll(() => say(port, hello)).toContain('WorkstationID="Kasse 2"');
});

test('a port that is taken is tried again by the next start', async ({ service: _ }) => {
  const other = createServer();
  await new Promise<void>((resolve) => other.listen(0, resolve));
  const { port } = other.address() as AddressInfo;
  startNexiListener(port);
  await expect.poll(getNexiListenerStatus).toEqual({ port, status: 'error' });
  await new Promise((resolve) => other.close(resolve));
  startNexiListener(port);
  await expect.poll(() => say(port, hello)).toContain('OverallResult="Success"');
});
