// Small things that a register asks its service for or reports to it.
import type { FastifyInstance } from 'fastify';
import type { Shop } from './shop.ts';

export function serveOffice(app: FastifyInstance, shop: Shop): void {
  app.post('/pos/age-release-codes', ({ staff }) => {
    const ttlSeconds = 300;
    // With a draw from 0 up to but not including 1 the code has four digits: 0.00425 gives 42 and
    // is filled up to 0042.
    const code = String(Math.floor(shop.random() * 10_000)).padStart(4, '0');
    const expiresAt = new Date(shop.now() + ttlSeconds * 1000).toISOString();
    return { code, ttlSeconds, expiresAt, createdByName: staff.name };
  });

  app.post<{ Body: { token?: string } }>('/pos/fcm-token', ({ body }) => {
    // A missing or empty token is passed over, and the answer is still a success.
    if (body?.token) shop.pushTokens.push(body.token);
    return { success: true };
  });

  type Log = { deviceId: string; filename: string; content: string };
  app.post<{ Body: Log }>('/pos/kiosk/tim-logs', ({ body }) => {
    // A log that comes again under the same filename replaces the earlier one and moves to the end
    // of the list.
    shop.terminalLogs = [...shop.terminalLogs.filter(({ filename }) => filename !== body.filename), body];
    return { success: true };
  });
  // The size counts bytes and not letters, so "Zürich" has 7. A device without logs gets an empty
  // list.
  app.get<{ Querystring: { deviceId?: string } }>('/pos/kiosk/tim-logs/status', ({ query }) => ({
    files: shop.terminalLogs
      .filter(({ deviceId }) => deviceId === query.deviceId)
      .map(({ filename, content }) => ({ filename, size: Buffer.byteLength(content) })),
  }));

  app.get('/app-versions.json', () => ({ pos: shop.newestRegister }));
}
