import type { Server } from 'socket.io';
import type { Shop } from '../shop.ts';

/** Registers join with their session token; sign-in pages that show a code wait in the open room "/public". */
export function serveEvents(events: Server, shop: Shop): void {
  events.use((socket, next) => {
    const { token } = socket.handshake.auth;
    next(typeof token === 'string' && token in shop.sessions ? undefined : new Error('unauthorized'));
  });
  events.of('/public').on('connection', (socket) => {
    socket.on('pos-login:join', (token) => void socket.join(String(token)));
  });
}
