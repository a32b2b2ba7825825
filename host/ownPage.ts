import type { FastifyInstance } from 'fastify';

// A click on this link comes from the register itself. No other page can make it: it would have to show this one in a frame.
const openHere = `<!doctype html><html lang="de"><meta charset="utf-8"><title>Kasse</title>
<body style="font: 24px system-ui; margin: 20vh auto; max-width: 480px; text-align: center">
<p>Eine andere Seite hat die Kasse aufgerufen.</p><p><a href="">Kasse öffnen</a></p>`;

/**
 * Refuses everybody but the page that this host served: other sites in the same browser, pages of other ports, and names
 * bent to this address. The answer sets the host's own names once its port is known.
 */
export function admitOwnPageOnly(app: FastifyInstance): (port: string) => void {
  let own: string[] = [];
  app.addHook('onRequest', async (request, reply) => {
    const { host = '', origin, upgrade, 'sec-fetch-site': site = 'none', 'sec-fetch-mode': mode } = request.headers;
    const known = own.includes(host);
    const sameOrigin = origin === `http://${host}`;
    if (known && (upgrade ? sameOrigin : (!origin || sameOrigin) && ['same-origin', 'none'].includes(site))) return;
    // A refused upgrade leaves its socket open, and close() would wait for it for ever.
    if (upgrade) reply.raw.once('finish', () => request.raw.socket.destroySoon());
    reply.code(403).header('x-frame-options', 'DENY');
    if (known && mode === 'navigate' && request.method === 'GET') return reply.type('text/html').send(openHere);
    return reply.send('Only the register page may use this.');
  });
  return (port) => {
    own = [`127.0.0.1:${port}`, `localhost:${port}`];
  };
}
