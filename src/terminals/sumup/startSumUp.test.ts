import { expect, vi } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { pressAlertButton, useNoticeStore } from '../../platform/notices.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { tellInterruptedCharge } from './startSumUp.ts';
import { getSumUpPendingCharge, setSumUpPendingCharge } from './sumUp.ts';

const chargeOf = (txId: string) => ({ txId, amountCents: 1250, title: 'Velnora POS', at: '2026-03-05T10:00:00.000Z' });
const openAlert = () => useNoticeStore.getState().alerts[0];
const read = () => pressAlertButton(openAlert()?.id ?? 0, openAlert()?.buttons[0]);

test('a checkout that was cut off is told of once, and stays open', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await setSumUpPendingCharge(chargeOf('pos-1'));
  await tellInterruptedCharge();
  await tellInterruptedCharge();
  expect(useNoticeStore.getState().alerts).toHaveLength(1);
  expect(openAlert()?.text).toMatch(/bevor erneut kassiert wird\.\n\nCHF 12\.50 — Ref pos-1$/);
  await vi.waitFor(() => expect(shop.terminalEvents).toHaveLength(1));
  expect(shop.terminalEvents[0]).toMatchObject({ type: 'SUMUP_CHECKOUT_INTERRUPTED', terminalRef: 'pos-1' });

  // Reading of it settles nothing: the next payment asks what became of the card.
  read();
  await tellInterruptedCharge();
  expect(useNoticeStore.getState().alerts).toEqual([]);
  expect(await getSumUpPendingCharge()).toMatchObject({ txId: 'pos-1' });
});
