import { expect } from '@playwright/test';
import { kitchenReady, orderArrives, orderCancelled } from '../demo/arrivals.ts';
import { press, signIn } from './counter.ts';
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

  const order = orderArrives(
    data,
    { paymentMethod: 'at_store', note: 'Bitte ohne Rahm' },
    { tagessuppe: 2, espresso: 1 },
  );
  const popup = page.getByRole('dialog', { name: `NEUE BESTELLUNG ${order.orderNumber}` });
  await expect(popup).toContainText('Bitte ohne Rahm');
  await popup.getByRole('button', { name: 'Annehmen' }).click();
  await popup.getByRole('button', { name: '20 Min.' }).click();
  await popup.getByRole('button', { name: 'Annehmen' }).click();
  await expect(popup).toBeHidden();
  expect(order).toMatchObject({ status: 'ACCEPTED', estimatedMinutes: 20 });
  await expect.poll(papers).toEqual([1, 1, 1]);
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

test('a hand that is busy with a payment answers no order that comes over it', async ({ page, shop }) => {
  const { shop: data } = shop.service;
  await page.goto('/');
  await signIn(page);
  await press(page, /^Espresso CHF/);
  await press(page, /^Kassieren CHF/);
  await press(page, 'Passend');
  const order = orderArrives(data);
  const reject = page.getByRole('button', { name: `Ablehnen ${order.orderNumber}` });
  const { x, y, width, height } = (await reject.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  await page.mouse.click(x + width / 2, y + height / 2);
  await page.mouse.click(5, 5);
  const question = page.getByRole('alertdialog', { name: 'Bestellung stornieren?' });
  await expect(question).toBeHidden();

  // Its own question comes of a tap, and takes the next one at once.
  await reject.click();
  await question.getByRole('button', { name: 'Stornieren' }).click({ timeout: 500 });
  await expect(
    page.getByText(`Bestellung storniert (${order.orderNumber}). Es wurde kein Geld belastet.`),
  ).toBeVisible();
  expect(order).toMatchObject({ status: 'CANCELLED', payments: [] });
});

test.describe('a register in French', () => {
  test.use({ stored: { pos_language: 'fr' } });

  test('names the dishes of an order in French, from its arrival to its cancellation', async ({ page, shop }) => {
    const { shop: data } = shop.service;
    await page.goto('/');
    await signIn(page);
    await expect(page.getByRole('button', { name: 'Boissons chaudes' })).toBeVisible();
    const order = orderArrives(data, { paymentMethod: 'at_store' }, { tagessuppe: 2 });
    await expect(page.getByRole('dialog', { name: order.orderNumber })).toContainText('Soupe du jour');
    kitchenReady(data, order);
    await expect(page.getByRole('status').filter({ hasText: '2× ' }).first()).toContainText('2× Soupe du jour');
    orderCancelled(data, order);
    await expect(page.getByRole('alertdialog')).toContainText('Soupe du jour');
  });
});
