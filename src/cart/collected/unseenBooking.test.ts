import { beforeEach, expect } from 'vitest';
import type { Failure } from '../../../demo/requests/failures.ts';
import { cart, startCart } from '../../../fixtures/cart.ts';
import { press } from '../../../fixtures/checkout.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { beginSale } from '../../../fixtures/sale.ts';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { bookSale } from '../../payment/paying/bookSale.ts';
import { setPaidSplitLegs } from '../../payment/paying/paymentStore.ts';
import { setClock } from '../../platform/clock.ts';
import { showAlert, useNoticeStore } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { useCartStore } from '../cartStore.ts';
import { confirmCartDiscard, confirmCartReplace } from './collectedMoneyDialogs.ts';

beforeEach(startCart);

const onSuccess = () => {};
const speech = { t: useLanguageStore.getState().t, alert: showAlert };
const refused = { kind: 'refuse', path: 'POST /pos/orders', status: 500 } as const;
const doors = {
  clear: () => confirmCartDiscard(useCartStore.getState(), 'clear', speech),
  park: () => confirmCartDiscard(useCartStore.getState(), 'park', speech),
  replace: () => confirmCartReplace(useCartStore.getState(), speech),
};

test.for<[name: string, failures: Failure[], told: string, left: number]>([
  ['is booked', [{ kind: 'fault', path: 'POST /pos/orders' }], 'Dieser Verkauf ist gebucht, bezahlt mit:\nBargeld', 0],
  ['is not booked', [refused], 'wird dieses Geld NICHT gebucht', 1],
  ['nobody can ask for', [refused, { kind: 'refuse', path: 'GET /pos/orders/', status: 500 }], 'noch nicht klar', 1],
])(
  'a sale whose booking met a fault, and that %s, is not given up as something else',
  async ([, failures, told, left], { service: { shop } }) => {
    await beginSale(shop, { goods: ['ruchbrot'], onSuccess });
    const leg = { paymentTypeId: 'pay-cash', paymentTypeName: 'Bargeld', isCash: true };
    setPaidSplitLegs([{ ...leg, amountCents: cart().getSettleTotalCents() }]);
    shop.failures = failures;
    await expect(bookSale()).rejects.toThrow();
    void doors.clear();
    await expect.poll(() => useNoticeStore.getState().alerts[0]?.text).toContain(told);
    expect(cart().items).toHaveLength(left);
  },
);

test.for(['clear', 'park', 'replace'] as const)(
  'goods that are booked are not booked again: %s',
  async (door, { service: { shop } }) => {
    await beginSale(shop, { goods: ['ruchbrot'], onSuccess });
    shop.failures = [{ kind: 'fault', path: 'POST /pos/orders' }];
    await expect(bookSale()).rejects.toThrow();
    expect([await doors[door](), cart().items]).toEqual([false, []]);
    expect(useNoticeStore.getState().alerts.map(({ title }) => title)).toEqual(['Schon vorher gebucht']);
  },
);

test.for<[name: string, kind: 'fault' | 'refuse', told: string[]]>([
  ['booked', 'fault', ['Dieser Verkauf ist gebucht, bezahlt mit:\nBargeld']],
  ['not booked', 'refuse', []],
])(
  'who gives up a sale while nobody can say whether it is booked hears of it later: %s',
  async ([, kind, told], { service: { shop } }) => {
    setClock({ ...quickClock(50), now: () => Date.now() });
    await beginSale(shop, { goods: ['ruchbrot'], onSuccess });
    shop.failures = [
      { kind, path: 'POST /pos/orders' },
      { kind: 'refuse', path: 'GET /pos/orders/' },
    ];
    await expect(bookSale()).rejects.toThrow();
    const isGivenUp = doors.clear();
    await expect.poll(() => useNoticeStore.getState().alerts[0]?.text).toContain('noch nicht klar');
    press('Trotzdem leeren');
    expect(await isGivenUp).toBe(true);
    cart().clearCart();
    shop.failures = [];
    const texts = () => useNoticeStore.getState().alerts.map(({ text }) => text);
    await expect.poll(() => storage.get('pos_unseen_sales_v1')).toBe('[]');
    expect(texts()).toEqual(told.map((text) => expect.stringContaining(text)));
    if (told.length) expect(useNoticeStore.getState().alerts[0]?.title).toContain(shop.orders.at(-1)?.orderNumber);
  },
);
