// A computer of the support: it keeps what is sent to it over plain TCP, such as a terminal's log.
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { html } from './html.ts';
import type { Shop } from './shop.ts';

export const SUPPORT_ADDRESS = '127.0.0.41:9999';
const HERE = '127.0.0.1';
const SHOWN_CHARACTERS = 4000;

export async function connectSupportComputer(shop: Shop) {
  /** What was sent last, as far as it has arrived. */
  let received = '';
  const sockets = new Set<Socket>();
  const server = createServer((socket) => {
    received = '';
    socket.setEncoding('utf8').on('data', (text) => {
      received += text;
    });
    sockets.add(socket);
    socket.on('error', () => {}).on('close', () => sockets.delete(socket));
  });
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, HERE, resolve));
  shop.panels.push({
    title: 'Support-Rechner',
    content: () => html`<p>Er hört auf <b>${SUPPORT_ADDRESS}</b>.</p>
${received && html`<p>${received.length} Zeichen, zuletzt:</p><pre>${received.slice(-SHOWN_CHARACTERS)}</pre>`}`,
  });
  return {
    received: () => received,
    devicePorts: { [SUPPORT_ADDRESS]: `${HERE}:${(server.address() as AddressInfo).port}` },
    close: () => {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}
