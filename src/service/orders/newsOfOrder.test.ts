import { expect, test } from 'vitest';
import { withNews } from './newsOfOrder.ts';

test('news of an order leave its dishes the names that staff read, and bring the rest', () => {
  const held = { id: 'o', items: [{ id: '1', productId: 'schale', productName: 'Renversé', quantity: 1 }] };
  const more = { id: '2', productId: 'tee', productName: 'Tee', quantity: 1 };
  const items = [{ id: '1', productId: 'schale', productName: 'Schale', quantity: 3 }, more];
  expect(withNews(held, { id: 'o', status: 'READY', items })).toEqual({
    id: 'o',
    status: 'READY',
    items: [{ id: '1', productId: 'schale', productName: 'Renversé', quantity: 3 }, more],
  });
  // Another dish in the place of the first; no word of the dishes.
  const changed = { id: 'o', items: [{ id: '1', productId: 'tee', productName: 'Tee' }] };
  const silent = [{ id: 'o' }, { id: 'o', items: null }].map((news) => withNews(held, news));
  expect([withNews(held, changed), ...silent]).toEqual([changed, held, held]);
});
