import { resolve } from 'node:path';
import fastifyProxy from '@fastify/http-proxy';
import fastifyStatic from '@fastify/static';
import fastifyWebsocket from '@fastify/websocket';
import { createBirpc } from 'birpc';
import fastify from 'fastify';
import { WebSocket } from 'ws';
import type { DevicePorts } from './deviceRequest.ts';
import { createHostFunctions, type HostEvents, type HostFunctions } from './functions.ts';
import { deserialize, serialize } from './wire.ts';

export interface HostOptions {
  port: number;
  dataDir: string;
  pageDir: string;
  service: string;
  devicePorts?: DevicePorts;
}

export async function startHost({ port, dataDir, pageDir, service, devicePorts }: HostOptions) {
  let page: { socket: WebSocket; events: HostEvents } | undefined;
  // Whatever the host reports goes to the page that holds the register, if there is one.
  const host = createHostFunctions(
    dataDir,
    {
      networkChanged: (state) => page?.events.networkChanged(state),
      tcpData: (connection, bytes) => page?.events.tcpData(connection, bytes),
      tcpClosed: (connection, error) => page?.events.tcpClosed(connection, error),
      tcpAccepted: (listener, connection, address) => page?.events.tcpAccepted(listener, connection, address),
    },
    devicePorts,
    service,
  );

  const app = fastify({ forceCloseConnections: true });
  let own: string[] = [];

  // Only the page that this host served may use it: no other site in the same browser, and no name bent to this address.
  app.addHook('onRequest', async (request, reply) => {
    const { host = '', origin, upgrade, 'sec-fetch-site': site = 'none' } = request.headers;
    const allowed =
      own.includes(host) && (upgrade ? origin === `http://${host}` : site === 'same-origin' || site === 'none');
    if (allowed) return;
    // A refused upgrade leaves its socket open, and close() would wait for it for ever.
    if (upgrade) reply.raw.once('finish', () => request.raw.socket.destroySoon());
    return reply.code(403).send('Only the register page may use this.');
  });

  await app.register(fastifyWebsocket, { options: { maxPayload: 16 * 1024 * 1024 } });
  await app.register(async (scope) => {
    scope.get('/host', { websocket: true }, (socket) => {
      page?.socket.close(4001, 'open elsewhere');
      host.releasePage();
      const events = createBirpc<HostEvents, HostFunctions>(host.functions, {
        post: (data) => socket.send(data),
        on: (receive) => socket.on('message', receive),
        serialize,
        deserialize,
        eventNames: ['networkChanged', 'tcpData', 'tcpClosed', 'tcpAccepted'],
      });
      page = { socket, events };
      socket.on('close', () => {
        if (page?.socket !== socket) return;
        page = undefined;
        host.releasePage();
      });
    });
  });
  // The service's event channel. It has a route of its own, since the proxy passes no WebSocket on beside the one above.
  await app.register(async (scope) => {
    scope.get('/service/socket.io/', { websocket: true }, (page, { url }) => {
      const remote = new WebSocket(service.replace(/^http/, 'ws') + url.slice('/service'.length));
      const opened = new Promise((resolve) => remote.once('open', resolve));
      page.on('message', (data, binary) => opened.then(() => remote.send(data, { binary })));
      remote.on('message', (data, binary) => page.send(data, { binary }));
      page.on('close', () => remote.close());
      remote.on('close', () => page.close()).on('error', () => page.close());
    });
  });
  await app.register(fastifyProxy, {
    upstream: service,
    prefix: '/service',
    replyOptions: {
      // Dropping the connection instead would make Chromium send the request again, a POST too.
      onError: (reply) => void reply.code(502).header('x-no-answer', '1').send(),
    },
  });
  await app.register(fastifyStatic, { root: resolve(pageDir) });

  const url = await app.listen({ port, host: '127.0.0.1' });
  own = [new URL(url).host, `localhost:${new URL(url).port}`];
  return {
    url,
    close: async () => {
      await app.close();
      await host.close();
    },
  };
}
