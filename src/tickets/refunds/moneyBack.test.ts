import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { alert, press, setReceiptPrinter, until } from '../../../fixtures/checkout.ts';
import { last, refund, sell, sold, startRefunds, test } from '../../../fixtures/refunds.ts';
import { noteUncreditedTopup } from '../../loyalty/uncreditedTopups.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';

beforeEach(startRefunds);

const cashOut = ({ cashBook }: Shop, from: number) => cashBook.slice(from).map(({ amountCents }) => amountCents);

test('cash whose closing message nobody has read is not paid out again by itself', async ({
  shop,
  service: { printer },
}) => {
  setReceiptPrinter(printer.address);
  await sell(shop);
  await refund(shop, 'CASH');
  expect([printer.drawerPulses, printer.sheets.length]).toEqual([1, 1]);
  useNoticeStore.setState({ alerts: [] });

  await refund(shop, 'CASH');
  expect([printer.drawerPulses, printer.sheets.length]).toEqual([1, 1]);
  const { orderNumber } = sold(shop) ?? {};
  expect(alert()?.text).toMatch(
    new RegExp(`^Bon ${orderNumber} · CHF 48\\.00 · .*\\d\\d:\\d\\d\\n\\n.*vielleicht schon ausbezahlt`),
  );
  press('Schublade öffnen');
  await until(() => expect([printer.drawerPulses, printer.sheets.length]).toEqual([2, 2]));
  expect(await storage.get('open_wishes_v1')).toBe('[]');
});

test('a refund that went onto a gift card is not paid out in cash, although its answer got lost', async ({ shop }) => {
  await sell(shop);
  const before = shop.cashBook.length;
  shop.failures = [{ kind: 'lost', path: '/refund', times: 1 }];
  await refund(shop, 'GIFTCARD');
  last();
  await refund(shop, 'CASH');
  const card = shop.vouchers.find(({ orderId }) => orderId);
  expect(last()?.text).toContain(`CHF 48.00 sind auf dem Gutschein ${card?.code}. Kein Bargeld auszahlen.`);
  expect(cashOut(shop, before)).toEqual([]);
});

test('the paper of a gift card that did not come out can be had once the printer has paper', async ({
  shop,
  service: { printer },
}) => {
  setReceiptPrinter(printer.address);
  await sell(shop);
  printer.troubles.add('paperOut');
  await refund(shop, 'GIFTCARD');
  const code = shop.vouchers.find(({ orderId }) => orderId)?.code;
  expect(alert()?.text).toMatch(new RegExp(`Drucken fehlgeschlagen:\\nSTORNO-BELEG\\nGutschein ${code}`));
  printer.troubles.clear();
  press('Erneut drucken');
  await until(() => expect(alert()?.buttons.map(({ label }) => label)).toEqual(['OK']));
  expect(printer.sheets.map(({ lines }) => lines.join()).join()).toContain(code);
});

test('a receipt with a punch card is not given back: the card would stay valid', async ({ shop }) => {
  await sell(shop);
  const [line] = sold(shop)?.items ?? [];
  if (line) line.productId = 'punchcard-1';
  await refund(shop, 'CASH');
  expect([last()?.text, sold(shop)?.refundedCents]).toEqual([
    expect.stringContaining('Gutschein-Verkauf kann nicht retourniert werden'),
    0,
  ]);
});

test.for([
  ['a gift card', 'GS-K7M2XQ94', true],
  ['a coupon', 'SOMMER10', false],
] as const)(
  'what %s has paid is named only where it was money',
  async ([, couponCode, isNamed], { shop, service: { printer } }) => {
    setReceiptPrinter(printer.address);
    await sell(shop, [], { couponCode, discountCents: 480 });
    await refund(shop, 'CASH');
    const paper = printer.sheets[0]?.lines.join(' ') ?? '';
    expect([last()?.text, paper].map((text) => /CHF 4\.80.*Gutschein/.test(text ?? ''))).toEqual([isNamed, isNamed]);
  },
);

/** The guest has paid 20 francs with a card that was closed since. */
async function sellToClosedCard(shop: Shop) {
  const account = shop.cardAccounts.find(({ balanceCents }) => balanceCents === 3000);
  const debit = { amountCents: 2000, clientKey: 'sale' };
  const { data } = await api.post<{ holdId: string }>(`/pos/customer-card-accounts/${account?.id}/debit`, debit);
  await sell(shop, [{ paymentTypeId: 'pay-customer_card', amountCents: 2000, reference: data.holdId }]);
  if (account) Object.assign(account, { closed: true, balanceCents: 0 });
  return account;
}

test('what a closed card has paid goes back in cash', async ({ shop }) => {
  const account = await sellToClosedCard(shop);
  const before = shop.cashBook.length;
  const refunded = refund(shop, 'CUSTOMER_CARD');
  await until(() => expect(alert()?.text).toContain('Die Kundenkarte ist geschlossen'));
  press('Bar zurückgeben');
  await refunded;
  expect(last()?.text).toMatch(/^Bargeld: CHF 48\.00/);
  expect([account?.balanceCents, cashOut(shop, before)]).toEqual([0, [-4800]]);
});

test('where the service refuses that too, it is quoted and nothing is paid out', async ({ shop }) => {
  await sellToClosedCard(shop);
  const before = shop.cashBook.length;
  const refunded = refund(shop, 'CUSTOMER_CARD');
  await until(() => expect(alert()?.text).toContain('Die Kundenkarte ist geschlossen'));
  shop.failures = [{ kind: 'refuse', status: 409, error: 'customer_card_refund_required', path: '/refund', times: 1 }];
  press('Bar zurückgeben');
  await refunded;
  expect([last()?.text, cashOut(shop, before)]).toEqual([expect.stringContaining('Zurück auf Kundenkarte'), []]);
});

test('a top-up that reached no card is given back alone', async ({ shop }) => {
  await sell(shop);
  const order = sold(shop);
  const [line] = order?.items ?? [];
  if (!order || !line) throw new Error('Nothing was sold.');
  const topup = { id: 'topup', productId: 'giftcard-topup-card-luca-1', quantity: 1, lineGrossCents: 2000 };
  order.items.push({ ...line, ...topup, isGiftCardSale: true });
  order.totalCents += 2000;
  order.totalGrossCents += 2000;
  order.uncreditedTopups = 1;
  await noteUncreditedTopup(order.id, [line.productId ?? '', topup.productId]);
  const before = shop.cashBook.length;
  await refund(shop, 'CASH');
  expect([last()?.text.split('\n')[0], order.status]).toEqual(['Bargeld: CHF 20.00', 'PARTIALLY_REFUNDED']);
  // The guest brings the goods back as well.
  await refund(shop, 'CASH');
  last();
  expect([cashOut(shop, before), order.status]).toEqual([[-2000, -4800], 'REFUNDED']);
});
