// Small things that a register asks its service for or reports to it.
import type { FastifyInstance } from 'fastify';
import type { Shop } from './shop.ts';

export interface Chat {
  id: string;
  customer: { name: string };
  /** Newest first. */
  messages: { id: string; message: string; createdAt: string; senderType: 'customer' | 'owner' }[];
  unreadCount: number;
  lastMessageAt: string;
}

/** Pieces sold in the weeks before the shop's books begin. */
const soldBefore: Record<string, number> = {
  Buttergipfel: 1240,
  'Café Crème': 980,
  Cappuccino: 720,
  Weggli: 610,
  Schinkensandwich: 430,
  Bürli: 410,
  Espresso: 380,
  Nussgipfel: 260,
  Butterzopf: 210,
  Tagessuppe: 190,
  Rüeblitorte: 150,
};

export function serveOffice(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { period?: string } }>('/pos/reports/summary', ({ query }) => {
    const sold = query.period === 'month' ? { ...soldBefore } : {};
    const revenue: Record<string, number> = {};
    for (const { productName, quantity, lineGrossCents } of shop.orders.flatMap(({ items }) => items)) {
      sold[productName] = (sold[productName] ?? 0) + quantity;
      revenue[productName] = (revenue[productName] ?? 0) + lineGrossCents;
    }
    const topProducts = Object.entries(sold)
      .map(([productName, quantity]) => ({ productName, quantity, revenueCents: revenue[productName] ?? 0 }))
      .sort((one, other) => other.quantity - one.quantity);
    return { topProducts };
  });

  app.post('/pos/age-release-codes', ({ staff }) => {
    const ttlSeconds = 300;
    const code = String(Math.floor(shop.random() * 10_000)).padStart(4, '0');
    const expiresAt = new Date(shop.now() + ttlSeconds * 1000).toISOString();
    return { code, ttlSeconds, expiresAt, createdByName: staff.name };
  });

  app.get('/owner/chats', () => shop.chats);
  app.get('/pos/caller/devices', () => shop.callerDevices);
  app.post<{ Body: { token?: string } }>('/pos/fcm-token', ({ body }) => {
    if (body?.token) shop.pushTokens.push(body.token);
    return { success: true };
  });

  type Log = { deviceId: string; filename: string; content: string };
  app.post<{ Body: Log }>('/pos/kiosk/tim-logs', ({ body }) => {
    shop.terminalLogs = [...shop.terminalLogs.filter(({ filename }) => filename !== body.filename), body];
    return { success: true };
  });
  app.get<{ Querystring: { deviceId?: string } }>('/pos/kiosk/tim-logs/status', ({ query }) => ({
    files: shop.terminalLogs
      .filter(({ deviceId }) => deviceId === query.deviceId)
      .map(({ filename, content }) => ({ filename, size: Buffer.byteLength(content) })),
  }));

  app.get('/app-versions.json', () => ({ pos: shop.newestRegister }));
}
