// How the cash recycler is reached: its own interface over HTTP.
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { CashRecycler } from './cashRecycler.ts';

async function textOf(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part);
  // The pieces are joined before they are decoded, because a character of several bytes may be
  // split between two of them.
  return Buffer.concat(parts).toString();
}

/** Puts the machine on the network. Its own page is the one of the demonstration. */
export async function connectRecycler(machine: CashRecycler, pageUrl: () => string) {
  const server = createServer(async (request, reply) => {
    const { method = 'GET', url = '/', headers } = request;
    if (url === '/') return reply.writeHead(302, { location: pageUrl() }).end();
    const { authorization, cookie } = headers;
    const body = await textOf(request).catch(() => '');
    const answer = await machine.answer({ method, path: url, headers: { authorization, cookie }, body });
    // When the machine gives no answer, the caller gets no status either: the connection just
    // breaks.
    if (!answer) return request.socket.destroy();
    reply.writeHead(answer.status, { 'content-type': 'application/json', ...answer.headers });
    return reply.end(answer.body && JSON.stringify(answer.body));
  });
  // Port 0 lets the system choose a free one, read back below. A failed listen rejects instead of
  // leaving the caller waiting.
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, '127.0.0.1', resolve));
  return {
    port: (server.address() as AddressInfo).port,
    close: () => {
      server.close();
      // Connections that are still in use would keep the server from ending after it stopped
      // listening.
      server.closeAllConnections();
    },
  };
}
