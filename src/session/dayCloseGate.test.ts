import { beforeEach, expect } from 'vitest';
import { alerts } from '../../fixtures/cart.ts';
import { signIn } from '../../fixtures/checkout.ts';
import { test } from '../../fixtures/shop.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { useNoticeStore } from '../platform/notices.ts';
import { api } from '../service/api.ts';
import { dayCloseBlockedMessage, guardDayCloseBeforeAction, handleDayCloseLockError } from './dayCloseGate.ts';
import { useRegisterStatusStore } from './registerStatusStore.ts';

const status = useRegisterStatusStore.getState;
const closed = { locked: true, lockReason: 'DAY_CLOSE' as const, reopenAllowedAt: null };

beforeEach(() => {
  useRegisterStatusStore.setState(useRegisterStatusStore.getInitialState());
  useNoticeStore.setState({ alerts: [] });
});

test('nothing begins on a closed day, also when only this register knows of it', async ({ service }) => {
  await signIn(service.shop);
  expect(await guardDayCloseBeforeAction('refund')).toBe(true);
  service.shop.lock = closed;
  expect(await guardDayCloseBeforeAction('refund')).toBe(false);
  service.shop.failures = [{ kind: 'refuse', status: 503, error: 'down', path: 'GET /pos/register/status' }];
  expect(await guardDayCloseBeforeAction('refund')).toBe(false);
  expect(alerts()).toEqual(Array(2).fill('Kasse geschlossen (Tagesabschluss)'));
  // Who knows nothing blocks nothing.
  useRegisterStatusStore.setState(useRegisterStatusStore.getInitialState());
  expect(await guardDayCloseBeforeAction('refund')).toBe(true);
});

test('only the refusal of a closed day is explained as one', async ({ service: { shop } }) => {
  await signIn(shop);
  const park = () => api.post('/pos/orders/save-ticket', { items: [] }).catch((error) => error);
  shop.lock = { ...closed, lockReason: 'PAUSE' };
  expect(await handleDayCloseLockError(await park(), 'park')).toBe(false);
  shop.lock = closed;
  expect(await handleDayCloseLockError(await park(), 'park')).toBe(true);
  expect([alerts().length, status().lockReason]).toEqual([1, 'DAY_CLOSE']);
});

test('a reopen time is named only while it lies ahead', () => {
  const at = Date.parse('2026-03-01T12:00:00Z');
  const end = (minutes: number) =>
    dayCloseBlockedMessage(
      useLanguageStore.getState().t,
      'table',
      new Date(at + minutes * 60_000).toISOString(),
      'de',
      at,
    ).split('\n\n')[1];
  expect(end(1)).toMatch(/kann ab 01\.03\.2026 \d\d:01 wieder/);
  expect(end(-1)).toMatch(/^Weiter geht es erst/);
});
