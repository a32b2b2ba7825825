/*
 * Checks how the sidebar folds, remembers its state and gives way to the screen it opens, and then
 * which hints a device shows when it is used for the first time. State that must survive is tested
 * with a page reload, so it has to come from storage or from the service.
 */
import { expect } from '@playwright/test';
import { test, typePin } from './shop.ts';

test('the sidebar opens the screens, covers none for long, and stays as it was left', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  const head = page.getByRole('button', { name: 'Velnora POS 3' });
  await expect(head).toHaveAttribute('aria-expanded', 'false');
  const entries = page.getByRole('navigation').first().getByRole('button');
  await expect(entries).toHaveCount(11);
  // A ratio of 1 demands that the whole entry is visible, so none may be cut off at the edge.
  for (const entry of await entries.all()) await expect(entry).toBeInViewport({ ratio: 1 });

  await head.click();
  await page.reload();
  // Takes the first value the attribute has after the reload. A retrying assertion would also
  // accept a sidebar that starts folded and opens a moment later. The text "false" counts as
  // truthy, so a wrong state is returned as well and not waited out.
  const expandedAtFirst = () => document.querySelector('aside > button')?.getAttribute('aria-expanded');
  expect(await (await page.waitForFunction(expandedAtFirst)).jsonValue()).toBe('true');
  await expect(page.getByRole('button', { name: 'Kasse', exact: true })).toHaveAttribute('aria-current', 'page');
  await page.getByRole('button', { name: 'Rapporte' }).click();
  await expect(page.getByRole('main')).toContainText('Rapporte');
  await expect(head).toHaveAttribute('aria-expanded', 'false');

  const screen = await page.getByRole('main').boundingBox();
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await expect(page.getByRole('dialog')).toContainText('Kasse ist gesperrt');
  // The lock must lie over the screen without moving or resizing it, so the box has to equal the
  // one measured before.
  expect(await page.locator('main').boundingBox()).toEqual(screen);
});

test.describe('a new device', () => {
  const stored = { pos_whatsnew_shown_330: '', pos3_first_run_hint_seen: '' };
  test.use({ stored });

  test('tells what is new and how to sell, one after the other and only once', async ({ page }) => {
    await page.goto('/');
    await page.getByRole('button', { name: 'Sandra Keller' }).click();
    await typePin(page, '1111');
    await expect(page.getByRole('dialog')).toContainText('Das ist neu');
    // Support is asked for while another hint is still to come, and its panel must be there once
    // that hint is closed.
    await page.getByRole('button', { name: 'Support anrufen – Tuvo öffnen' }).click();
    await expect(page.getByRole('dialog')).toContainText('Die 3 wichtigsten Handgriffe');
    await page.getByRole('button', { name: "Los geht's" }).click();
    const support = page.getByRole('region', { name: 'Support anrufen – Tuvo' });
    await expect(support).toContainText('Der Anruf ist zurzeit nicht verfügbar.');
    await support.getByRole('button', { name: 'Schliessen' }).click();
    await expect(support).toBeHidden();
    await page.reload();
    await page.getByRole('button', { name: /^Espresso/ }).click();
    // A modal dialog would already have blocked the press on the espresso.
    await expect(page.getByRole('dialog')).toBeHidden();
  });
});
