/*
 * Tries dialogs, toasts, keys and swipes on the gallery page, where the blocks stand without a
 * shop around them. Where dialogs matter, the address opens the first one, and its buttons stack
 * further ones, questions and toasts on top. The tests then send real keys, taps and pointer moves
 * and look at which layer reacted. One of them holds the page's clock still, so that the time of a
 * toast can be counted exactly.
 */
import { expect } from '@playwright/test';
import { test } from './shop.ts';

test('Escape closes the topmost dialog only, and no question that needs an answer', async ({ page }) => {
  await page.goto('/gallery.html?dialog=Dialogs over dialogs');
  // Exact, since the names differ in nothing but the number.
  const dialog = (level: number) => page.getByRole('dialog', { name: `Dialog ${level}`, exact: true });
  const question = page.getByRole('alertdialog');
  await dialog(1).getByRole('button', { name: 'Noch ein Dialog', exact: true }).click();
  await dialog(2).getByRole('button', { name: 'Noch ein Dialog', exact: true }).click();
  // Three dialogs are open by now, and one key press may take away just the third.
  await page.keyboard.press('Escape');
  await expect(dialog(3)).toBeHidden();
  await expect(dialog(2)).toBeVisible();

  // An open list takes the first one.
  await dialog(2).getByLabel('Drucker').click();
  await page.keyboard.press('Escape');
  await expect(dialog(2)).toBeVisible();

  // A dialog that opens while a question waits lies below it.
  await dialog(2).getByRole('button', { name: 'Nach der Frage noch ein Dialog' }).click();
  // The button before has set off a dialog that comes later, so the question is open first and
  // dialog 3 follows.
  await dialog(2).getByRole('button', { name: 'Frage', exact: true }).click();
  await expect(dialog(3)).toBeVisible();
  // Four presses would be enough to close the question and the three dialogs if each one closed
  // something.
  for (let times = 0; times < 4; times++) await page.keyboard.press('Escape');
  await expect(question).toBeVisible();
  await question.getByRole('button', { name: 'Verstanden' }).click();
  await expect(question).toBeHidden();
  await dialog(3).getByRole('button', { name: 'Schliessen' }).click();
  await expect(dialog(2)).toBeVisible();
  // The focus has to return to the dialog that is now on top, or the keyboard would work on
  // nothing visible.
  await expect(page.locator('dialog:focus-within').last()).toHaveAccessibleName('Dialog 2');
});

test('the back key of a tablet closes the topmost dialog', async ({ page }) => {
  await page.goto('/gallery.html?dialog=Dialogs over dialogs');
  const dialogs = page.getByRole('dialog');
  // One dialog is open from the start, so the first click makes two.
  for (const count of [2, 3]) {
    // The same button is in each dialog; the last one belongs to the topmost, the others are
    // covered.
    await page.getByRole('button', { name: 'Noch ein Dialog', exact: true }).last().click();
    await expect(dialogs).toHaveCount(count);
  }
  // An Escape that the page does not see reaches it in the same way as that key.
  await page.evaluate(() => window.addEventListener('keydown', (event) => event.stopImmediatePropagation(), true));
  // With the page's own key handling cut off, the browser's request to close is what remains, and
  // it must still take one dialog at a time.
  for (const count of [2, 1, 0]) {
    await page.keyboard.press('Escape');
    await expect(dialogs).toHaveCount(count);
  }
});

test('a toast shows above every dialog, and taps go through it', async ({ page }) => {
  await page.setViewportSize({ width: 600, height: 400 }); // it lies over the cross
  await page.goto('/gallery.html?dialog=Dialogs over dialogs');
  await page.getByRole('button', { name: 'Noch ein Dialog', exact: true }).click();
  await page.getByRole('button', { name: 'Hinweis', exact: true }).last().click();
  const toast = page.getByText('Dieser Hinweis liegt');
  await expect(toast).toBeInViewport({ ratio: 1 });
  const cross = page.getByRole('button', { name: 'Schliessen' }).last();
  const [over, under] = [await toast.boundingBox(), await cross.boundingBox()];
  // Proves that the two overlap: the right edge of the toast reaches more than 22 pixels past the
  // left edge of the cross. Without this the click below would show nothing.
  expect((over?.x ?? 0) + (over?.width ?? 0)).toBeGreaterThan((under?.x ?? 0) + 22);
  // Playwright clicks the middle and waits until the button itself would get the click, so a toast
  // that catches taps makes this fail.
  await cross.click();
  await expect(page.getByRole('dialog')).toHaveCount(1);
});

test('the time of a toast counts from when it first shows, also when another one comes to wait', async ({ page }) => {
  await page.clock.install({ time: 0 });
  await page.goto('/gallery.html?dialog=Dialogs over dialogs');
  // From here time moves only through runFor.
  await page.clock.pauseAt(60_000);
  const more = page.getByRole('button', { name: 'Langer Hinweis' });
  await more.click();
  await expect(page.getByText('1. Neuigkeit')).toBeVisible();
  await page.clock.runFor(2000);
  await more.click();
  // The first toast is now 2600 ms old, the second request 600 ms. Were the time to start anew
  // with the second one, the first would still be showing.
  await page.clock.runFor(600);
  await expect(page.getByText('2. Neuigkeit')).toBeVisible();
});

test('keys react to every thumb, and a held delete key clears', async ({ page }) => {
  await page.goto('/gallery.html?dialogs=none');
  const pad = page.getByRole('region', { name: 'AmountField' }).first();
  const amount = pad.getByRole('status').first();
  const key = (name: string) => pad.getByRole('button', { name, exact: true }).first();
  await key('Alles löschen').click();
  // The second thumb lands before the first one leaves.
  for (const type of ['pointerdown', 'pointerdown', 'pointerup', 'pointerup'])
    await key('7').dispatchEvent(type, { button: 0 });
  // Two presses that overlap give two digits; neither may be lost because the other thumb is still
  // down.
  await expect(amount).toHaveText('CHF77');
  await key('Löschen').click();
  await expect(amount).toHaveText('CHF7');
  await key('7').click();
  // A short tap took one digit of 77 above; held for 550 ms, the same key has to take both.
  await key('Löschen').click({ delay: 550 });
  await expect(amount).toHaveText('CHF0.00');
});

test('a row acts when it is swiped open, and not before', async ({ page }) => {
  await page.goto('/gallery.html?dialogs=none');
  const row = page.getByRole('region', { name: 'SwipeRow' }).first().getByText('Espresso');
  const swipe = async (distance: number) => {
    await row.hover();
    await page.mouse.down();
    const { x = 0, y = 0, width = 0 } = (await row.boundingBox()) ?? {};
    // The pointer starts in the middle of the row and goes left. In a row 400 wide that begins at
    // 0, a swipe of 130 leads from 200 to 70, in three moves as a finger would make.
    await page.mouse.move(x + width / 2 - distance, y + 5, { steps: 3 });
    await page.mouse.up();
  };
  // Too short to act: the row has to stay in the list.
  await swipe(60);
  await expect(page.getByText('Espresso entfernt')).toBeHidden();
  await swipe(130);
  await expect(page.getByText('Espresso entfernt')).toBeVisible();
  // Letting go after a swipe must not count as a tap on the row.
  await expect(page.getByText('Espresso gewählt')).toBeHidden();
});
