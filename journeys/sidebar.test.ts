import { expect } from '@playwright/test';
import { test, typePin } from './shop.ts';

test('the sidebar opens the screens, covers none for long, and stays as it was left', async ({ page }, { project }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  const head = page.getByRole('button', { name: 'Velnora POS 3' });
  const small = project.name === 'tablet';
  await expect(head).toHaveAttribute('aria-expanded', String(!small));

  if (small) await head.click();
  await page.getByRole('button', { name: 'Rapporte' }).click();
  await expect(page.getByRole('main')).toContainText('Rapporte');
  await expect(head).toHaveAttribute('aria-expanded', String(!small));

  if (!small) await head.click();
  await page.reload();
  const expandedAtFirst = () => document.querySelector('aside > button')?.getAttribute('aria-expanded');
  expect(await (await page.waitForFunction(expandedAtFirst)).jsonValue()).toBe('false');
  await expect(page.getByRole('button', { name: 'Kasse', exact: true })).toHaveAttribute('aria-current', 'page');

  const screen = await page.getByRole('main').boundingBox();
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await expect(page.getByRole('dialog')).toContainText('Kasse ist gesperrt');
  expect(await page.locator('main').boundingBox()).toEqual(screen);
});
