import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { isOpenTicket } from '../sales/tickets.ts';
import { sampleSale } from '../sampleSale.ts';
import type { Habits } from './habits.ts';

const asked = (url: string, method: string, path: string, body?: object) =>
  fetch(url + path, {
    method,
    headers: { authorization: 'Bearer t1', 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });

test('a field without value, and a yes without more to say, look as the habits of the service have it', async ({
  service: { shop, url },
}) => {
  shop.sessions.t1 = 'sandra';
  const ticket = shop.orders.find(isOpenTicket);
  Object.assign(shop.habits, { noValue: 'isNull', bareYes: 'isEmpty' } satisfies Partial<Habits>);
  const { items } = await (await asked(url, 'GET', `/pos/orders/${ticket?.id}`)).json();
  expect(items[0]).toMatchObject({ serialNumber: null, itemDiscount: null });
  const closed = await asked(url, 'POST', '/pos/tables/12/close', {});
  expect([closed.status, await closed.text()]).toEqual([200, '']);
});

test.for<[Habits['heldCourses'], number[], number[]]>([
  ['dropped', [], []],
  ['kept', [2], []],
  ['namesFirst', [2], [1]],
])('a main course whose starter is gone: %s', async ([heldCourses, held, fired], { service: { shop, url } }) => {
  shop.sessions.t1 = 'sandra';
  shop.habits.heldCourses = heldCourses;
  const [soup] = sampleSale(shop, { tagessuppe: 1 }).items ?? [];
  const [cake] = sampleSale(shop, { kaesewaehe: 1 }).items ?? [];
  const save = async (body: object) => (await asked(url, 'POST', '/pos/orders/save-ticket', body)).json();
  const main = { ...cake, course: 2 };
  const { id } = await save({ tableNumber: '11', items: [{ ...soup, course: 1 }, main] });
  expect(await save({ orderId: id, tableNumber: '11', items: [main] })).toMatchObject({
    heldCourses: held,
    firedCourses: fired,
  });
});
