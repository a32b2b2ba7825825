import { randomUUID } from 'node:crypto';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import fastifyStatic from '@fastify/static';
import fastifyWebsocket from '@fastify/websocket';
import { createBirpc } from 'birpc';
import fastify from 'fastify';
import type { WebSocket } from 'ws';
import { createHostFunctions, type HostFunctions, type HostSettings } from './functions.ts';
import { admitOwnPageOnly, onlyToBeRead } from './ownPage.ts';
import { createPageOrder } from './pageOrder.ts';
import { runningFile } from './running.ts';
import { passEvents, passRequests } from './service.ts';
import { deserialize, type HostEvents, serialize } from './wire.ts';

export interface HostOptions extends HostSettings {
  port: number;
  dataDir: string;
  pageDir: string;
  /** Address of the service, such as "https://api.velnora.example". */
  service: string;
  /** The service's public web address, where it is not the one that follows from `service`. */
  serviceWeb?: string | undefined;
  /** Ids of the locations where an order from the kiosk gets its receipt before it is paid. */
  kioskReceiptUnpaidLocations?: string[] | undefined;
  /** Where the kit for voice calls connects to, such as "wss://voice.example": the page may reach nobody else. */
  voiceServers?: string[] | undefined;
  /** Scripts by file name, which run in the page before the register: stand-ins for what a device's maker provides. */
  scripts?: Record<string, string> | undefined;
}

/** Room for all cookies that a browser keeps for one name: pages of other programs on this device set them too. */
const MOST_HEADERS = 1024 * 1024;

const BLOB = 'application/octet-stream';
interface Stored {
  Params: { key: string };
  Body: Buffer<ArrayBuffer>;
}
/** More than anything that the page sends at once. */
const MOST_BYTES = 64 * 1024 * 1024;

/** Tells a page for good that another one holds the register. */
const TAKEN_OVER = 4001;

export async function startHost({
  port,
  dataDir,
  pageDir,
  serviceWeb,
  kioskReceiptUnpaidLocations,
  voiceServers = [],
  scripts = {},
  ...settings
}: HostOptions) {
  const { service } = settings;
  let page: { id: string; socket: WebSocket; events: HostEvents } | undefined;
  // Whatever the host reports goes to the page that holds the register, if there is one.
  const host = createHostFunctions(
    dataDir,
    {
      networkChanged: (state) => page?.events.networkChanged(state),
      diskChanged: (state) => page?.events.diskChanged(state),
      tcpData: (connection, bytes) => page?.events.tcpData(connection, bytes),
      tcpClosed: (connection, error) => page?.events.tcpClosed(connection, error),
      tcpAccepted: (listener, connection) => page?.events.tcpAccepted(listener, connection),
      updateProgress: (received, total) => page?.events.updateProgress(received, total),
    },
    settings,
  );
  const order = createPageOrder(join(dataDir, 'pages.json'), host.diskFailed);

  const app = fastify({ forceCloseConnections: true, http: { maxHeaderSize: MOST_HEADERS } });
  const listensAt = admitOwnPageOnly(app, voiceServers);
  await app.register(fastifyWebsocket, { options: { maxPayload: MOST_BYTES } });
  const endEvents = passEvents(app, service);
  passRequests(app, service);

  await app.register(async (scope) => {
    scope.get<{ Querystring: { page?: string } }>('/host', { websocket: true }, (socket, { query: { page: id } }) => {
      if (!id || !order.admit(id)) return socket.close(TAKEN_OVER, 'open elsewhere');
      if (page && page.id !== id) {
        page.socket.close(TAKEN_OVER, 'open elsewhere');
        endEvents();
      }
      host.releasePage();
      const events = createBirpc<HostEvents, HostFunctions>(host.functions, {
        post: (data) => socket.send(data),
        on: (receive) => socket.on('message', receive),
        serialize,
        deserialize,
        eventNames: ['networkChanged', 'diskChanged', 'tcpClosed', 'tcpAccepted', 'updateProgress'],
        timeout: -1, // a page may be hidden for long
        // What cannot be read or packed is lost, and the host goes on.
        onGeneralError: (error) => {
          console.error('[Host] message lost:', error.message);
          return true;
        },
      });
      page = { id, socket, events };
      socket.on('close', () => {
        if (page?.socket !== socket) return;
        page = undefined;
        host.releasePage();
      });
      // Only now may the page begin; calls go as bytes.
      socket.send('welcome');
      host.tellState();
    });
  });

  app.get('/', async (_request, reply) => {
    const html = await readFile(join(pageDir, 'index.html'), 'utf8');
    // The page learns where the service is, and its theme, before any of its code runs.
    const themeMode = await host.functions.read('pos_theme_mode').catch(() => null);
    const told = JSON.stringify({ service, serviceWeb, kioskReceiptUnpaidLocations, themeMode });
    const settings = `<script type="application/json" id="host-settings">${told.replaceAll('<', '\\u003c')}</script>`;
    const added = Object.keys(scripts).map((name) => `<script src="/scripts/${encodeURIComponent(name)}"></script>`);
    return reply.type('text/html').send(html.replace('<head>', (head) => head + settings + added.join('')));
  });
  app.get<{ Params: { name: string } }>('/scripts/:name', async ({ params: { name } }, reply) =>
    Object.hasOwn(scripts, name) ? reply.type('text/javascript').send(scripts[name]) : reply.callNotFound(),
  );
  // Long texts: the page would stand still while they went over its connection.
  await app.register(async (scope) => {
    scope.addHook('onRequest', onlyToBeRead);
    scope.addContentTypeParser(
      BLOB,
      { parseAs: 'buffer', bodyLimit: MOST_BYTES },
      async (_request: unknown, body: Buffer) => body,
    );
    scope.get<Stored>('/stored/:key', async ({ params: { key } }, reply) => {
      const text = await host.functions.readBlob(key);
      return text ? reply.type(BLOB).send(Buffer.from(await text.arrayBuffer())) : reply.code(204).send();
    });
    scope.put<Stored>('/stored/:key', async ({ params: { key }, body }, reply) => {
      await host.functions.writeBlob(key, new Blob([body]));
      return reply.code(204).send();
    });
  });
  await app.register(fastifyStatic, {
    root: resolve(pageDir),
    index: false,
    cacheControl: false, // the library's own word would replace this one
    // The names of built files change with their content.
    setHeaders: (reply, path) => {
      const isBuilt = /[\\/]assets[\\/]/.test(path);
      reply.setHeader('cache-control', isBuilt ? 'public, max-age=31536000, immutable' : 'no-cache');
    },
  });

  const start = randomUUID();
  app.get('/running', async () => start);

  const url = await app.listen({ port, host: '127.0.0.1' }).catch(async (error) => {
    await host.close();
    throw error;
  });
  listensAt(url);
  // It only serves to tell the address to whoever starts the register twice.
  await writeFile(runningFile(dataDir), JSON.stringify({ url, start })).catch(host.diskFailed);
  return {
    url,
    close: async () => {
      await app.close();
      await host.close();
      await rm(runningFile(dataDir), { force: true }).catch(() => {}); // of a host that is gone it says nothing
    },
  };
}
