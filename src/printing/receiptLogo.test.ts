import { expect } from 'vitest';
import { signIn, until } from '../../fixtures/checkout.ts';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { clearLogoCache, fetchLogoBitmap } from './receiptLogo.ts';

test('without the service receipts keep their logo, and get no other one', async ({ service: { shop } }) => {
  await signIn(shop);
  clearLogoCache();
  const link = 'https://sonnegg.example/logo.png';
  const logo = await fetchLogoBitmap(link);
  expect(logo?.data.length).toBeGreaterThan(0);
  await until(async () => expect(await storage.get('pos_receipt_logo_v1')).toContain(link));
  clearLogoCache(); // as a restart does
  shop.failures = [{ kind: 'unreachable' }];
  expect(await fetchLogoBitmap(link)).toEqual(logo);
  expect(await fetchLogoBitmap('https://sonnegg.example/other.png')).toBeNull();
});
