import { io, type ManagerOptions, type Socket, type SocketOptions } from 'socket.io-client';
import { tidy } from '../platform/outsideData.ts';
import { serviceAddress } from '../platform/serviceAddress.ts';

/** Opens a connection to the service's events: to the main namespace "/", or to "/public", which asks for no sign-in. */
export function openEventChannel(
  namespace: '/' | '/public',
  options: Partial<ManagerOptions & SocketOptions> = {},
): Socket {
  const base = new URL(serviceAddress(), globalThis.location?.href);
  const channel: Socket = io(base.origin + namespace, {
    path: `${base.pathname.replace(/\/$/, '')}/socket.io`,
    transports: ['websocket'],
    forceNew: true,
    ...options,
  });
  // Before any listener hears of it.
  channel.onAny((_event, ...payloads) => tidy(payloads));
  return channel;
}
