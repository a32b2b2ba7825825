import { afterEach, expect, vi } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { useAuthStore } from '../session/authStore.ts';
import {
  connectSocket,
  disconnectSocket,
  getSocket,
  onCallerIncoming,
  onCustomerCardUpdated,
  onKdsChanged,
  onNewOrder,
  onOrderCancelled,
  onSocketConnected,
  onTablesChanged,
} from './realtime.ts';

const seen: unknown[] = [];
const note =
  (name: string) =>
  (payload: unknown): void =>
    void seen.push([name, payload]);

afterEach(() => {
  disconnectSocket();
  seen.length = 0;
});

async function signIn(): Promise<string> {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  return useAuthStore.getState().token ?? '';
}

const connection = () =>
  new Promise<void>((resolve) => {
    const stop = onSocketConnected(() => {
      stop();
      resolve();
    });
  });

test('listeners outlive connections, and one that fails keeps nothing from the others', async ({ service }) => {
  const stops = [
    onNewOrder(() => {
      throw new Error('broken');
    }),
    onNewOrder(({ id }) => note('order')(id)),
  ];
  const token = await signIn();
  for (const id of [7, 8]) {
    const open = connection();
    connectSocket(token);
    await open;
    service.events.emit('order:new', { order: { id } });
    await vi.waitFor(() => expect(seen).toContainEqual(['order', String(id)]));
    disconnectSocket();
  }
  expect(seen).toHaveLength(2);
  for (const stop of [...stops, ...stops]) stop();
});

test('the connection comes back with the token of whoever is signed in by then', async ({ service }) => {
  const first = await signIn();
  const open = connection();
  const socket = connectSocket(first);
  await open;
  const second = await signIn();
  expect(connectSocket(second)).toBe(socket);
  delete service.shop.sessions[first];

  const again = connection();
  socket.io.engine.close();
  await again;
  expect(getSocket()).toBe(socket);
});

test('events reach those whom they concern, and incomplete ones nobody', async ({ service: { events } }) => {
  const stops = [
    onKdsChanged(({ reason }) => note('kitchen')(reason)),
    onTablesChanged(({ reason }) => note('tables')(reason)),
    onCustomerCardUpdated(note('card')),
    onCallerIncoming(note('caller')),
    onOrderCancelled(note('cancelled')),
  ];
  const open = connection();
  connectSocket(await signIn());
  await open;
  events.emit('kds:changed', { reason: 'handover' });
  events.emit('kds:changed', { reason: 'course_fired' });
  events.emit('kds:changed', { orderId: '1' });
  events.emit('kds:changed');
  events.emit('caller:incoming', { phone: '' });
  events.emit('order:cancelled', { order: {} });
  events.emit('customer-card:updated', { id: 'a' });
  events.emit('customer-card-balance:updated', { id: 'b' });
  await vi.waitFor(() => expect(seen).toContainEqual(['card', { id: 'b', balance: true }]));
  expect(seen).toEqual([
    ['kitchen', 'handover'],
    ['tables', 'handover'],
    ['kitchen', 'course_fired'],
    ['card', { id: 'a' }],
    ['card', { id: 'b', balance: true }],
  ]);
  for (const stop of stops) stop();
});
