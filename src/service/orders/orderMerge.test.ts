import { expect, test } from 'vitest';
import { applyOrderScalars, mergeFreshOrder, orderScalarsFromResponse } from './orderMerge.ts';

const order = { id: '1', status: 'SUBMITTED', customerName: 'Nina', items: [{ productName: 'Rösti', quantity: 2 }] };

test('an answer that leaves out the dishes takes none off the order, and what is broken in it takes no screen down', () => {
  const broken = { heldCourses: 'x', payments: null, customerName: 7 };
  for (const items of [null, 'x', undefined]) {
    const answer = orderScalarsFromResponse({ id: '1', status: 'ACCEPTED', items, ...broken }, '1');
    const accepted = { ...order, status: 'ACCEPTED' };
    expect(applyOrderScalars(order, answer)).toEqual({ ...accepted, customerName: '7' });
    expect(mergeFreshOrder(order, answer, null)).toEqual(accepted);
  }
});
