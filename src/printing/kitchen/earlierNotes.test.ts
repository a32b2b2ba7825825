import { expect } from 'vitest';
import { press, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { usePrinterStore } from '../printerStore.ts';
import { offerUntold } from './offerUntold.ts';

test('what an earlier version had still to print is offered once after the update', async ({
  service: { shop, kitchenPrinter },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  usePrinterStore.setState({ printers: shop.printers as never });
  const [ticket, other] = shop.orders.filter(({ ticketStatus }) => ticketStatus === 'SAVED');
  const soup = { productId: 'tagessuppe', productName: 'Tagessuppe', categoryId: 'warme-kueche', quantity: 2 };
  const recordOf = (by: string) => JSON.stringify({ ts: 1, due: [{ key: by, by, at: Date.now(), lines: [soup] }] });
  await storage.set(`kitchen_record_v3:${ticket?.id}`, recordOf('print'));
  await storage.set(`kitchen_record_v3:${other?.id}`, recordOf('told'));
  await offerUntold();
  press('Erneut drucken');
  const bons = () => kitchenPrinter.sheets.map(({ lines }) => lines.join());
  await until(() => expect(bons()).toEqual([expect.stringMatching(`${ticket?.ticketNumber}.*2x Tagessuppe`)]));
  expect(await storage.getAll('kitchen_record_v3:')).toEqual({});
});
