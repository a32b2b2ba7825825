import { expect, test as plain, vi } from 'vitest';
import { orderArrives, orderCancelled } from '../../../demo/arrivals.ts';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { classifyOrderStatus, type OrderAction, runOrderAction } from './orderAction.ts';
import { clearOrderUncertain, remindUncertainOrder } from './uncertainOrders.ts';

const TARGET = { accept: 'ACCEPTED', reject: 'CANCELLED' };

function run(action: OrderAction, id: string, verifyFirst = false) {
  const { updateOrderStatus, fetchOrderStatus } = useOrdersStore.getState();
  const send = vi.fn(() => updateOrderStatus(id, TARGET[action]));
  const steps = { send, fetchStatus: () => fetchOrderStatus(id), log: () => {} };
  return runOrderAction(action, steps, { verifyFirst }).then((outcome) => ({
    ...outcome,
    sent: send.mock.calls.length,
  }));
}

test('what became of an action is found out, whatever happens to its answer', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const { id } = orderArrives(shop);
  const refusedOrder = orderArrives(shop, { paymentMethod: 'card', paymentIntentId: undefined });
  expect(await run('accept', refusedOrder.id)).toMatchObject({ kind: 'failed' });

  shop.failures = [{ kind: 'unreachable' }];
  expect(await run('accept', id)).toMatchObject({ kind: 'uncertain', seen: 'unknown', sent: 1 });
  expect(await run('accept', id, true)).toMatchObject({ kind: 'uncertain', seen: 'unknown', sent: 0 });
  shop.failures = [{ kind: 'unreachable', path: 'PUT' }];
  expect(await run('accept', id, true)).toMatchObject({ kind: 'uncertain', seen: 'open', sent: 1 });
  shop.failures = [{ kind: 'lost', path: 'PUT' }];
  expect(await run('accept', id, true)).toEqual({ kind: 'done', verified: true, sent: 1 });
  shop.failures = [];
  expect(await run('accept', id, true)).toEqual({ kind: 'done', verified: true, sent: 0 });
  const charged = orderArrives(shop);
  shop.failures = [{ kind: 'fault', path: 'PUT' }];
  expect(await run('accept', charged.id)).toEqual({ kind: 'done', verified: true, sent: 1 });
  shop.failures = [];
  expect(await run('reject', id, true)).toEqual({ kind: 'changed', status: 'ACCEPTED', sent: 0 });
  const order = shop.orders.find((each) => each.id === id);
  if (order) orderCancelled(shop, order);
  shop.failures = [{ kind: 'unreachable', path: 'PUT' }];
  expect(await run('accept', id)).toEqual({ kind: 'changed', status: 'CANCELLED', sent: 1 });
});

plain('a status is read as an answer to each action', () => {
  const cases = [
    [' rejected ', 'other', 'done'],
    ['PREPARING', 'done', 'other'],
    ['SUBMITTED', 'open', 'open'],
    ['DRAFT', 'unknown', 'unknown'],
    [null, 'unknown', 'unknown'],
  ];
  const read = ([status]: (typeof cases)[number]) => [
    status,
    classifyOrderStatus('accept', status),
    classifyOrderStatus('reject', status),
  ];
  expect(cases.map(read)).toEqual(cases);
});

plain('the last reminder of an order counts, unless the order has become clear', () => {
  const timers = holdTimers();
  const remind = vi.fn();
  remindUncertainOrder('1', remind);
  remindUncertainOrder('1', remind);
  remindUncertainOrder('2', remind);
  clearOrderUncertain('2');
  expect([...timers].map(({ ms }) => ms)).toEqual([60000]);
  for (const timer of [...timers]) timer.run();
  expect(remind).toHaveBeenCalledOnce();
  setClock();
});
