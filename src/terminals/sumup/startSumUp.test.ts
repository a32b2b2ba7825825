import { expect, vi } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { pressAlertButton, useNoticeStore } from '../../platform/notices.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { tellInterruptedCharge } from './startSumUp.ts';
import { getSumUpPendingCharge, setSumUpPendingCharge } from './sumUp.ts';

const chargeOf = (txId: string) => ({ txId, amountCents: 1250, title: 'Velnora POS', at: '2026-03-05T10:00:00.000Z' });
const openAlert = () => useNoticeStore.getState().alerts[0];
const read = () => pressAlertButton(openAlert()?.id ?? 0, openAlert()?.buttons[0]);

test('a checkout that was cut off is remembered until somebody has read of it', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await setSumUpPendingCharge(chargeOf('pos-1'));
  await tellInterruptedCharge();
  await tellInterruptedCharge();
  expect(useNoticeStore.getState().alerts).toHaveLength(1);
  expect(openAlert()?.text).toMatch(/bevor erneut kassiert wird\.\n\nCHF 12\.50 — Ref pos-1$/);
  await vi.waitFor(() => expect(shop.terminalEvents).toHaveLength(1));
  expect(shop.terminalEvents[0]).toMatchObject({ type: 'SUMUP_CHECKOUT_INTERRUPTED', terminalRef: 'pos-1' });
  expect(await getSumUpPendingCharge()).toMatchObject({ txId: 'pos-1' });

  read();
  await vi.waitFor(async () => expect(await getSumUpPendingCharge()).toBeNull());
});

test('closing its alert leaves the marker of a newer checkout alone', async ({ service }) => {
  expect(service).toBeDefined();
  await setSumUpPendingCharge(chargeOf('pos-2'));
  await tellInterruptedCharge();
  await setSumUpPendingCharge(chargeOf('pos-3'));
  read();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(await getSumUpPendingCharge()).toMatchObject({ txId: 'pos-3' });
});
