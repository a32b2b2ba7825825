import { expect } from '@playwright/test';
import { orderArrives, orderCancelled } from '../demo/arrivals.ts';
import { test, typePin } from './shop.ts';

test('a web order rings on the locked register, is cooked once it is accepted, and no more once the guest cancels @sizes', async ({
  page,
  shop,
}) => {
  const { kitchenPrinter, barPrinter, printer, shop: data } = shop.service;
  const papers = () => [kitchenPrinter, barPrinter, printer].map(({ sheets }) => sheets.length);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await expect(page.getByRole('dialog', { name: 'Kasse ist gesperrt' })).toBeVisible();

  const order = orderArrives(data, { paymentMethod: 'at_store' }, { tagessuppe: 2, espresso: 1 });
  const popup = page.getByRole('dialog', { name: `NEUE BESTELLUNG ${order.orderNumber}` });
  await popup.getByRole('button', { name: 'Annehmen' }).click();
  await popup.getByRole('button', { name: '20 Min.' }).click();
  await popup.getByRole('button', { name: 'Annehmen' }).click();
  await expect(popup).toBeHidden();
  expect(order).toMatchObject({ status: 'ACCEPTED', estimatedMinutes: 20 });
  expect(papers()).toEqual([1, 1, 1]);
  expect(kitchenPrinter.sheets[0]?.lines).toContain('2x Tagessuppe');
  expect(barPrinter.sheets[0]?.lines).toContain('1x Espresso');

  orderCancelled(data, order);
  const notice = page.getByRole('alertdialog', { name: 'Bestellung storniert' });
  await expect(notice).toContainText('Storno-Bon gedruckt: Küche, Bar, Theke');
  for (const { sheets } of [kitchenPrinter, barPrinter]) expect(sheets[1]?.lines).toContain('NICHT ZUBEREITEN');
  await notice.getByRole('button', { name: 'Verstanden' }).click();
  await expect(notice).toBeHidden();
  await expect(page.getByRole('dialog', { name: 'Kasse ist gesperrt' })).toBeVisible();
});
