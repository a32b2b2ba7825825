import { expect, test } from 'vitest';
import { ApiFailure } from '../service/apiFailure.ts';
import { acceptFailedMessageKey, acceptsViaOrderPopup } from './orderPopupRules.ts';

test('submitted orders of the online shop are accepted in the popup', () => {
  const cases = [
    [{ status: 'SUBMITTED' }, true],
    [{ status: 'SUBMITTED', source: 'online' }, true],
    [{ status: 'submitted', source: 'WEB' }, false],
    [{ status: 'SUBMITTED', source: 'kiosk' }, false],
    [{ status: 'SUBMITTED', source: 'qr' }, false],
    [{ status: 'SUBMITTED', source: 'POS_TICKET' }, false],
    [{ status: 'CONFIRMED', source: 'WEB' }, false],
  ] as const;
  expect(cases.map(([order]) => [order, acceptsViaOrderPopup({ id: '1', ...order })])).toEqual(cases);
});

test('an unpaid card order has its own message', () => {
  const response = { status: 409, statusText: '', headers: {}, data: { error: 'card_order_not_paid' } };
  expect(acceptFailedMessageKey(new ApiFailure('refused', { response }))).toBe('order_accept_card_not_paid');
  expect(acceptFailedMessageKey(new ApiFailure('Network Error', {}))).toBe('order_accept_failed');
});
