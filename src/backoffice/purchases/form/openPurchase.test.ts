import { expect, vi } from 'vitest';
import { cashInDrawer } from '../../../../demo/sales/cash.ts';
import { test } from '../../../../fixtures/shop.ts';
import { host } from '../../../platform/host.ts';

/** The register as it starts anew on its device; the answer buys a chain from the same seller. */
async function start(url: string) {
  const functions = host();
  vi.resetModules();
  const { useHostFunctions: playHost } = await import('../../../platform/host.ts');
  const { setServiceAddress } = await import('../../../platform/serviceAddress.ts');
  const { useNoticeStore } = await import('../../../platform/notices.ts');
  const { useAuthStore } = await import('../../../session/authStore.ts');
  const { createPurchasesVisit } = await import('../purchasesVisit.ts');
  playHost(functions);
  setServiceAddress(url);
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const visit = createPurchasesVisit();
  await visit.load();
  const alerts = () => useNoticeStore.getState().alerts;
  return async () => {
    visit.resetDraft();
    const { draft } = visit.store.getState();
    draft?.typeSeller({ sellerName: 'Kurt Hofstetter', sellerStreet: 'Seestrasse 9', sellerCity: 'Rapperswil' });
    draft?.typeRow(draft.store.getState().rows[0]?.key ?? 0, { description: 'Kette', grossGrams: '10.5' });
    useNoticeStore.setState({ alerts: [], toasts: [] });
    const submitted = draft?.submitPurchase();
    await expect.poll(() => alerts().at(-1)?.title).toBe('Ankauf buchen?');
    const asked = alerts().at(-1);
    useNoticeStore.setState({ alerts: [] });
    asked?.buttons?.at(-1)?.onPress?.();
    await submitted;
    return useNoticeStore.getState().toasts.map(({ text }) => text);
  };
}

test('gold that was entered again after a power cut is bought once, and the next piece is another', async ({
  service: { shop, url },
}) => {
  shop.features.jewelryMode = true;
  const before = cashInDrawer(shop);
  const buy = await start(url);
  shop.failures = [{ kind: 'lost', path: 'POST /pos/purchases', times: 1 }];
  await buy();
  const buyAgain = await start(url);
  expect(await buyAgain()).toContain('Ankauf gebucht: A-0319');
  expect(cashInDrawer(shop)).toBe(before - 82060);
  expect(await buyAgain()).toContain('Ankauf gebucht: A-0320');
});
