import { beforeEach, expect, vi } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import type { Shop } from '../../../demo/shop.ts';
import { startCart } from '../../../fixtures/cart.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { currentLocationId } from '../../service/api.ts';
import type { Repair } from '../repairs/repair.ts';
import { createRepairsVisit } from '../repairs/repairsVisit.ts';
import { createSpecialOrdersVisit } from '../specialOrders/specialOrdersVisit.ts';
import { type JobCharge, jobCharges } from './jobCharges.ts';
import { createOrderLinkVisit } from './orderLinkVisit.ts';

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  startPayments();
  startCart();
});

const necklace = { pays: 'rest', jobId: 'special-207', number: 'SB-207' } as const;

/** A sale has paid these, and the screen is opened. */
async function open(shop: Shop, ...paid: Pick<JobCharge, 'pays' | 'jobId' | 'number' | 'warranty'>[]) {
  await signIn(shop);
  usePrinterStore.setState({ printers: shop.printers as never });
  const paidBy = {
    id: shop.orders.find(({ paymentStatus }) => paymentStatus === 'BEZAHLT')?.id ?? '',
    label: '#1042',
    cents: 0,
  };
  const about = { locationId: currentLocationId() ?? '', name: '', at: 0, notIn: [], paidBy };
  await jobCharges.change(() => paid.map((job) => ({ ...about, ...job, productId: job.jobId, at: Date.now() })));
  const repairs = createRepairsVisit(() => {}).jobs;
  const specialOrders = createSpecialOrdersVisit();
  const link = createOrderLinkVisit(repairs, specialOrders);
  repairs.open();
  specialOrders.open();
  const close = link.open();
  await repairs.load();
  return { repairs, link, close, sale: paidBy.id, offered: () => link.store.getState().offer?.number };
}

test('what was paid is offered one by one, and each goes home with its sale', async ({
  service: { shop, printer },
}) => {
  const [ring, clock, mended] = ['REP-1042', 'REP-1045', 'REP-1041'].map(
    (wanted) => shop.repairs.find(({ repairNumber }) => repairNumber === wanted) as Repair | undefined,
  );
  const of = (repair: Repair | undefined) =>
    ({ pays: 'repair', jobId: repair?.id ?? '', number: repair?.repairNumber ?? '' }) as const;
  const { repairs, link, close, sale, offered } = await open(
    shop,
    of(ring),
    necklace,
    { ...of(clock), warranty: true },
    of(mended),
    { ...necklace, pays: 'deposit' }, // the rest is not paid with it
  );
  expect(offered()).toBe('REP-1041');
  // It goes home by its dialog, as if there were no offer.
  if (mended) await repairs.putPickup(mended, { warranty: true });
  await until(() => expect(offered()).toBe('REP-1045'));
  await Promise.all([link.confirmLink(), link.confirmLink()]);
  expect(alert()?.text).toBe('Bon verknüpft — als abgeholt markiert.');
  press('OK');
  expect(clock).toMatchObject({ status: 'PICKED_UP', orderId: sale, warranty: true });
  await until(() => expect(printer.sheets).toHaveLength(1));

  await until(() => expect(offered()).toBe('SB-207'));
  fail(shop, { kind: 'refuse', path: '/pickup', times: 1 });
  await link.confirmLink();
  press('OK');
  expect(offered()).toBe('SB-207');
  await link.confirmLink();
  expect(shop.specialOrders.find(({ id }) => id === necklace.jobId)).toMatchObject({
    status: 'PICKED_UP',
    orderId: sale,
  });
  expect(offered()).toBe('REP-1042');
  link.dismissLink();
  expect(offered()).toBeUndefined();
  close();
  expect(await jobCharges.read()).toEqual([]);
});
