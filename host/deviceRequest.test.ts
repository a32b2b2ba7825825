import { once } from 'node:events';
import { createServer } from 'node:http';
import { expect, test } from 'vitest';
import { deviceRequest } from './deviceRequest.ts';

test('a device whose answer never ends is given up before it fills the memory', async () => {
  const device = createServer((_, answer) => {
    const more = () => answer.write(Buffer.alloc(1_000_000), (error) => error || more());
    more();
  }).listen(0, '127.0.0.1');
  await once(device, 'listening');
  const { port } = device.address() as { port: number };
  const asked = deviceRequest({ method: 'GET', url: `http://127.0.0.1:${port}/`, timeoutMs: 20_000 });
  expect(await asked).toEqual({ failed: 'EMSGSIZE' });
  device.closeAllConnections();
  device.close();
});
