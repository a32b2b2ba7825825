import { afterEach, beforeEach, expect, vi } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { sumUpKit } from '../../platform/modules/sumUp.ts';
import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { credentialsFingerprint } from './credentialsFingerprint.ts';
import { extractSumUpCardDetails } from './sumUp.ts';
import { ensureSumUpSession, resetSumUpSessionCache } from './sumUpSession.ts';

/** What the reader does with credentials, and how often it was given some. */
const reader = { loggedIn: false, failure: null as object | null, tries: 0 };
const failure = (code: string, resultCode?: number) =>
  Object.assign(new Error('no'), { code, userInfo: { resultCode } });

beforeEach(() => {
  Object.assign(reader, { loggedIn: false, failure: null, tries: 0 });
  resetSumUpSessionCache();
  sumUpKit.register({
    isLoggedIn: async () => reader.loggedIn,
    loginWithToken: async () => {
      reader.tries += 1;
      if (reader.failure) throw reader.failure;
      reader.loggedIn = true;
    },
    prepareForCheckout: async () => {},
  } as never);
});
afterEach(() => {
  sumUpKit.register(undefined);
  setClock();
});

test('two who ask at once sign the reader in once', async ({ service }) => {
  service.shop.cardProviders.sumUp = { affiliateKey: 'sup_afk_1', accessToken: 'token' };
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const sessions = await Promise.all([ensureSumUpSession(), ensureSumUpSession({ force: true })]);
  expect(sessions).toEqual([expect.objectContaining({ loggedIn: true }), expect.objectContaining({ loggedIn: true })]);
  expect(reader.tries).toBe(1);
});

test.for([
  ['LOGIN_FAILED', 5, 'token_invalid', true],
  ['LOGIN_FAILED', 6, 'network', false],
  ['LOGIN_FAILED', undefined, 'login_failed', true],
  ['LOGIN_ERROR', undefined, 'login_failed', false],
  ['BUSY', undefined, 'busy', false],
] as const)('%s with %s is "%s"; refused for good: %s', async ([code, sdk, errorCode, forGood], { service }) => {
  const { shop } = service;
  shop.cardProviders.sumUp = { affiliateKey: 'sup_afk_1', accessToken: 'token' };
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  reader.failure = failure(code, sdk);
  expect(await ensureSumUpSession()).toMatchObject({ configured: true, loggedIn: false, errorCode });
  await ensureSumUpSession();
  expect(reader.tries).toBe(1);
  if (errorCode !== 'busy')
    await vi.waitFor(() =>
      expect(shop.terminalEvents).toMatchObject([
        { type: 'SUMUP_LOGIN_FAILED', note: expect.stringContaining(errorCode) },
      ]),
    );

  resetSumUpSessionCache();
  expect((await ensureSumUpSession()).rejected === true).toBe(forGood);
  expect(reader.tries).toBe(forGood ? 1 : 2);
  expect((await storage.get('sumup_rejected_credentials_v1')) ?? '').not.toContain('sup_afk');
  reader.failure = null;
  shop.cardProviders.sumUp = { affiliateKey: 'sup_afk_2', accessToken: 'token' };
  resetSumUpSessionCache();
  expect(await ensureSumUpSession()).toMatchObject({ loggedIn: true });
});

test('without credentials the reader is left alone', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  expect(await ensureSumUpSession()).toMatchObject({ configured: false, errorCode: 'not_configured' });
  expect([reader.tries, shop.terminalEvents]).toEqual([0, []]);
});

test('credentials are told apart by a fingerprint of 53 bits', () => {
  expect(credentialsFingerprint('', '')).not.toBe(credentialsFingerprint('a', ''));
  expect(credentialsFingerprint('a', 'b')).toMatch(/^[0-9a-z]{6,11}$/);
});

test.for([
  [{ transactionInfo: { transactionCode: 'T1', cardType: 'Visa  Electron', cardLast4Digits: '4242' } }, 'T1', 'visa'],
  [{ transactionCode: 'T2', transactionInfo: { cardType: 'Discover' } }, 'T2', 'discover'],
  [{}, expect.stringMatching(/^SU-\d+$/), null],
])('a checkout with %j', ([result, terminalRef, cardBrand]) =>
  expect(extractSumUpCardDetails(result as object)).toMatchObject({ terminalRef, cardBrand }),
);
