/*
 * Tests how the register starts and what it does when a part of it is missing, crashes or is
 * already open elsewhere. Script files are held back by aborting their requests and released again
 * with unroute, which stands for a network that fails and recovers. Other tests break browser
 * functions inside the page to force errors while drawing. Listeners and patches have to be set
 * before the step that triggers them.
 */
import { expect } from '@playwright/test';
import { orderArrives } from '../demo/arrivals.ts';
import { signIn } from './counter.ts';
import { test } from './shop.ts';

test.describe('a register set to light colours and French', () => {
  test.use({ stored: { pos_theme_mode: 'light', pos_language: 'fr' } });

  test('opens in them', async ({ page }) => {
    await page.goto('/');
    await expect(page.getByRole('heading', { name: 'Sélectionner' })).toBeVisible();
    await expect(page.locator('body')).toHaveCSS('background-color', 'rgb(244, 246, 248)');
  });

  test('speaks French also where there are no translations yet', async ({ page, context }) => {
    // With the main part held back, the error text and the retry button must come from what has
    // already loaded, in French too.
    await page.route('**/AppRoot-*.js', (route) => route.abort());
    await page.goto('/');
    await expect(page.getByText("La caisse n'a pas pu être chargée")).toBeVisible();
    await page.unroute('**/AppRoot-*.js');
    await page.getByRole('button', { name: 'Réessayer' }).click();
    await expect(page.getByRole('heading', { name: 'Sélectionner' })).toBeVisible();
    // The page from the same context meets a register that is already open and has to say so
    // instead of starting a second one.
    await (await context.newPage()).goto('/');
    await expect(page.getByText('La caisse est ouverte dans une autre fenêtre')).toBeVisible();
  });

  test('speaks German until its French arrives', async ({ page }) => {
    await page.route('**/fr-*.js', (route) => route.abort());
    await page.goto('/');
    await expect(page.getByRole('heading', { name: 'Benutzer auswählen' })).toBeVisible();
    await page.unroute('**/fr-*.js');
    // There is no reload in between: the page has to ask for its French again and switch over by
    // itself.
    await expect(page.getByRole('heading', { name: 'Sélectionner' })).toBeVisible();
  });
});

test('a main part that cannot be loaded is loaded again on request', async ({ page }) => {
  const again = page.getByRole('button', { name: 'Erneut versuchen' });
  await page.route('**/AppRoot-*.js', (route) => route.abort());
  await page.goto('/');
  // The file is still blocked, so this attempt fails as well. The button must survive that,
  // because the next press is the one that works.
  await again.click();
  await expect(page.getByText('Die Kasse konnte nicht geladen werden')).toBeVisible();
  await page.unroute('**/AppRoot-*.js');
  await again.click();
  await expect(page.getByText('POS Kassensystem')).toBeVisible();
});

test('the other screens come by themselves, are asked for until they are there, and need nothing more then', async ({
  page,
}) => {
  const screens = '**/OtherScreen-*.js';
  // Set up before the page opens, or the first failure could slip by. Once it is awaited, a
  // request is known to have been refused.
  const refused = page.waitForEvent('requestfailed');
  await page.route(screens, (route) => route.abort());
  await page.goto('/');
  await signIn(page);
  await refused;
  // Listening comes before the block is lifted, so that the next attempt can't be missed.
  const came = page.waitForResponse(screens);
  await page.unroute(screens);
  await came;
  // From here on no script can be fetched, so opening the tables works only if their screen is
  // already loaded.
  await page.route('**/assets/**', (route) => route.abort());
  await page.getByRole('button', { name: /^Tische/ }).click();
  await expect(page.getByText('Bezahlt · besetzt bis').first()).toBeVisible();
});

test('a crash while drawing keeps everybody signed in', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Noah Favre' }).click();
  // From here on no icon can be drawn, and the crash screen has none.
  await page.evaluate(() => {
    // A property on the document itself hides the built-in function of the same name, and SVG
    // elements can't be created without it. Ordinary HTML still draws, so the crash screen can
    // appear.
    Object.assign(document, {
      createElementNS: () => {
        throw new Error('Kein Bild');
      },
    });
  });
  for (let digit = 0; digit < 4; digit++) await page.getByRole('button', { name: '4', exact: true }).click();
  await expect(page.getByText('Unerwarteter Fehler')).toBeVisible();
  await expect(page.getByText('Kein Bild')).toBeVisible();
  // What makes it fail is still there. A page that is loaded anew has forgotten it.
  await page.getByRole('button', { name: 'Ansicht neu laden' }).click();
  await expect(page.getByRole('button', { name: 'Benutzer wechseln' })).toBeVisible();
});

test('an order that cannot be shown takes nothing down, and staff hear of it', async ({ page, shop }) => {
  await page.goto('/');
  await signIn(page);
  // Waits for the finished register before dialogs are broken, so the fault hits the arriving
  // order and not the start.
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  await page.evaluate(() => {
    const { setAttribute } = HTMLDialogElement.prototype;
    // The function lands on the dialog prototype only, so other elements keep theirs. Labelling a
    // dialog throws unless its role is already alertdialog, which leaves a way to draw the warning
    // to staff.
    HTMLDialogElement.prototype.setAttribute = function (name, value) {
      if (name === 'aria-label' && this.role !== 'alertdialog') throw new Error('Kein Dialog');
      setAttribute.call(this, name, value);
    };
  });
  const { orderNumber } = orderArrives(shop.service.shop);
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText(`${orderNumber}`);
  await alert.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  // One espresso at 4.50 shows that selling goes on and that the failed order left nothing in the
  // cart.
  await expect(page.getByRole('button', { name: /^Kassieren CHF 4.50/ })).toBeVisible();
});

test('a page that another one replaced says so and takes the register back', async ({ page, context }) => {
  await page.goto('/');
  await expect(page.getByText('POS Kassensystem')).toBeVisible();
  const second = await context.newPage();
  await second.goto('/');
  await page.getByRole('button', { name: 'Kasse hierher holen' }).click();
  await expect(page.getByText('POS Kassensystem')).toBeVisible();
  // Taking the register back must also close it in the other window, so just one of them sells.
  await expect(second.getByText('Die Kasse ist in einem anderen Fenster offen')).toBeVisible();
});

test('the opening picture goes by itself, and a tap on it lets the next one through', async ({ context }) => {
  const page = await context.newPage();
  const picture = page.getByRole('button', { name: 'Velnora', exact: true });
  await page.clock.install({ time: 0 });
  // Time stands still while the page loads, so a slow machine can't use up the picture's display
  // time. Only runFor moves it on.
  await page.clock.pauseAt(1000);
  await page.goto('/');
  await expect(picture).toContainText('Ein Produkt von Feldspire');
  await page.clock.runFor(900);
  await expect(picture).toBeHidden();

  await page.reload();
  // Tap and style are read in one go inside the page, so the picture can't vanish in between. With
  // pointer events off, the next tap reaches what lies beneath it.
  const takesTaps = await picture.evaluate((button: HTMLElement) => {
    button.click();
    return getComputedStyle(button).pointerEvents;
  });
  expect(takesTaps).toBe('none');
});
