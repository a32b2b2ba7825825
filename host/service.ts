import { once } from 'node:events';
import type { IncomingMessage } from 'node:http';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { WebSocket } from 'ws';
import { onlyToBeRead } from './ownPage.ts';

/** What one connection says about itself, and what the next one works out anew. */
const OF_THE_CONNECTION =
  /^(connection|keep-alive|proxy-connection|transfer-encoding|te|trailer|upgrade|host|expect|content-length)$/;
/** The browser's word about the register page, and cookies, which belong to all pages of this machine. */
const OF_THE_PAGE = /^(cookie|origin|referer|sec-.*|accept-encoding)$/;
/** An answer arrives unpacked, and sets nothing in the browser. */
const OF_THE_SERVICE = /^(content-encoding|set-cookie|clear-site-data)$/;

function withoutThese(headers: Iterable<[string, string]>, unwanted: RegExp): [string, string][] {
  const all = [...headers];
  const named = all
    .find(([name]) => name === 'connection')?.[1]
    .toLowerCase()
    .split(/\s*,\s*/);
  return all.filter(([name]) => !OF_THE_CONNECTION.test(name) && !unwanted.test(name) && !named?.includes(name));
}

/** A browser has few connections, and a product can be sold without its picture. */
const PICTURE_MS = 10_000;

/**
 * Passes the page's requests on to the service. An answer goes back whole or not at all: without one the page gets 502
 * with `x-no-answer`. Dropping the connection instead would make Chromium send the request again, a POST too.
 */
export function passRequests(app: FastifyInstance, service: string): void {
  app.register(async (scope) => {
    scope.removeAllContentTypeParsers();
    scope.addContentTypeParser('*', { parseAs: 'buffer', bodyLimit: 64 * 1024 * 1024 }, (_request, body, done) =>
      done(null, body),
    );
    scope.addHook('onRequest', onlyToBeRead);
    scope.all('/service/*', async ({ method, url, headers, body }, reply) => {
      if (!url.startsWith('/service/')) return reply.code(403).send();
      const left = new AbortController();
      reply.raw.once('close', () => left.abort());
      if (headers['sec-fetch-dest'] === 'image') setTimeout(() => left.abort(), PICTURE_MS).unref();
      try {
        const answer = await fetch(service + url.slice('/service'.length), {
          method,
          headers: withoutThese(
            Object.entries(headers).map(([name, value]) => [name, String(value)]),
            OF_THE_PAGE,
          ),
          body: body as Buffer<ArrayBuffer> | undefined,
          signal: left.signal,
        });
        const content = Buffer.from(await answer.arrayBuffer());
        return (
          reply
            .code(answer.status)
            .headers(Object.fromEntries(withoutThese(answer.headers, OF_THE_SERVICE)))
            // For browsers that do not say what they want it for.
            .headers({ 'content-security-policy': 'sandbox', 'x-content-type-options': 'nosniff' })
            .send(content)
        );
      } catch {
        return reply.code(502).header('x-no-answer', '1').send();
      }
    });
  });
}

/**
 * Connects the page with the service's event channel. A page that cannot reach it is refused at once: a connection that opened
 * and closed again would keep it waiting for 20 seconds, also when the service is back. The answer ends all such connections.
 */
export function passEvents(app: FastifyInstance, service: string): () => void {
  const pages = new Set<WebSocket>();
  const remotes = new WeakMap<IncomingMessage, WebSocket>();
  const connect = async ({ raw, url }: FastifyRequest, reply: FastifyReply) => {
    const remote = new WebSocket(service.replace(/^http/, 'ws') + url.slice('/service'.length), {
      handshakeTimeout: 10_000,
    });
    // It closes by itself after an error.
    remote.on('error', () => {});
    raw.socket.once('close', () => remote.close());
    // What it says at once waits for the page.
    remote.once('open', () => remote.pause());
    try {
      await once(remote, 'open');
      remotes.set(raw, remote);
    } catch {
      return reply.code(502).send();
    }
  };
  app.register(async (scope) => {
    scope.get('/service/socket.io/', { websocket: true, preValidation: connect }, (page, { raw }) => {
      const remote = remotes.get(raw);
      if (remote?.readyState !== WebSocket.OPEN) return page.close();
      pages.add(page);
      page.on('message', (data, binary) => remote.send(data, { binary }));
      remote.on('message', (data, binary) => page.send(data, { binary }));
      page.on('close', () => {
        pages.delete(page);
        remote.close();
      });
      remote.on('close', () => page.close());
      remote.resume();
    });
  });
  return () => {
    for (const page of pages) page.close();
  };
}
