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
  await expect(head).toHaveAttribute('aria-expanded', 'false');
  await expect(page.getByRole('button', { name: 'Kasse', exact: true })).toHaveAttribute('aria-current', 'page');
});
