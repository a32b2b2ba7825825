import { expect } from '@playwright/test';
import { test } from './shop.ts';

test('the register opens', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByText('Kasse')).toBeVisible();
});
