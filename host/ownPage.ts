import type { Server, Socket } from 'node:net';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { isOwnAccount } from './accounts.ts';

const saying = (
  text: string,
) => `<!doctype html><html lang="de" translate="no"><meta charset="utf-8"><meta name="google" content="notranslate"><title>Kasse</title>
<body style="font: 24px system-ui; margin: 20vh auto; max-width: 480px; text-align: center"><p>${text}</p>`;

// A click on this link comes from the register itself. No other page can make it: it would have to show this one in a frame.
const withLink = (text: string) => `${saying(text)}<p><a href="/">Kasse öffnen</a></p>`;
const openedByOther = withLink('Eine andere Seite hat die Kasse aufgerufen.');
const nothingHere = withLink('Unter dieser Adresse ist nichts zu sehen.');
const otherAccount = saying(
  'Die Kasse läuft unter einem anderen Konto dieses Geräts. Bitte starten Sie den Browser unter demselben Konto.',
);

/** So many at once are told why, each for a moment: more would leave the register's own page no connection. */
const MOST_STRANGERS = 10;
const TOLD_MS = 1000;

/** Serves only connections of this account. To others it answers the same whatever they ask, without reading it. */
function admitOwnAccountOnly(server: Server): void {
  const answer = `HTTP/1.1 403 Forbidden\r\ncontent-type: text/html\r\nconnection: close\r\n\r\n${otherAccount}`;
  const strangers = new Set<Socket>();
  const serve = server.listeners('connection');
  server.removeAllListeners('connection').on('connection', (socket) => {
    if (isOwnAccount(socket)) return serve.forEach((take) => void take.call(server, socket));
    socket.on('error', () => {}).on('close', () => strangers.delete(socket));
    if (strangers.size >= MOST_STRANGERS) return socket.destroy();
    strangers.add(socket.end(answer));
    setTimeout(() => socket.destroy(), TOLD_MS).unref();
  });
}

/**
 * What the register's pages may do, also one that somebody has slipped a script into: run only scripts of this host, and
 * talk to nobody else, but for the servers of the voice kit. Pictures of products may lie anywhere.
 */
const POLICY = [
  "default-src 'self'",
  "img-src 'self' data: blob: https: http:",
  "style-src 'self' 'unsafe-inline'",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "frame-ancestors 'none'",
];

/**
 * Refuses everybody but the page that this host served: other sites in the same browser, pages of other ports, names
 * bent to this address, and whatever runs under another account of this device. The register has one name, since a
 * browser keeps what it knows by name; whoever opens it by its other one is led there. The answer sets both once the
 * host's port is known.
 */
export function admitOwnPageOnly(app: FastifyInstance, voiceServers: string[]): (url: string) => void {
  const policy = [...POLICY, ["connect-src 'self'", ...voiceServers].join(' ')].join('; ');
  let own = '';
  let otherName = '';
  admitOwnAccountOnly(app.server);
  app.addHook('onRequest', async (request, reply) => {
    const { host = '', origin, upgrade, 'sec-fetch-site': site = 'none', 'sec-fetch-mode': mode } = request.headers;
    // Else the browser would run as a script whatever it is given where one is wanted, stored texts too.
    reply.headers({
      'content-security-policy': policy,
      'cross-origin-opener-policy': 'same-origin',
      'x-content-type-options': 'nosniff',
    });
    const sameOrigin = origin === `http://${host}`;
    const fromOwnPage = upgrade ? sameOrigin : (!origin || sameOrigin) && ['same-origin', 'none'].includes(site);
    const opens = mode === 'navigate' && request.method === 'GET';
    if (opens && host === otherName) return reply.redirect(`http://${own}${request.url}`);
    if (host === own && fromOwnPage) return;
    // A refused upgrade leaves its socket open, and close() would wait for it for ever.
    if (upgrade) reply.raw.once('finish', () => request.raw.socket.destroySoon());
    reply.code(403).header('x-frame-options', 'DENY');
    if (host === own && opens) return reply.type('text/html').send(openedByOther);
    return reply.send('Only the register page may use this.');
  });
  return (url) => {
    own = new URL(url).host; // as browsers write it: without the port 80
    otherName = own.replace('127.0.0.1', 'localhost');
  };
}

/** What the page fetches or shows as a picture. */
const TO_BE_READ = ['empty', 'image', 'audio', 'video'];

/**
 * For addresses that only the register itself uses: whoever opens one gets nothing, and nothing that the service hands out or
 * the device keeps runs as the register.
 */
export async function onlyToBeRead({ headers }: FastifyRequest, reply: FastifyReply) {
  const { 'sec-fetch-dest': use = 'empty' } = headers;
  if (!TO_BE_READ.includes(String(use))) return reply.code(403).type('text/html').send(nothingHere);
}
