import { expect, test } from 'vitest';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { sleep } from '../../platform/clock.ts';
import { type PromotionSettlement, preparePromotionsForPayment } from './promotionSettlement.ts';

const checking = 'Aktionen werden geprüft …';
const failed =
  'Die Aktionen konnten nicht frisch geprüft werden — es gilt der zuletzt geladene Stand. Bitte den Betrag prüfen.';
const changed = 'Aktionen neu geprüft: Der Betrag hat sich geändert — vorher CHF 45.00, jetzt CHF 40.50.';
const answerAfter =
  (ms: number, isFresh = true) =>
  () =>
    sleep(ms).then(() => isFresh);
const breaks = () => {
  throw new Error('broken');
};

test.each<[string, Partial<PromotionSettlement>, string, string[]]>([
  ['fresh promotions', {}, 'fresh', ['reload', 'recompute', 'freeze']],
  ['nothing to check', { needed: false }, 'skipped', ['freeze']],
  ['nothing to check, but another amount', { needed: false, totalCents: () => 4050 }, 'skipped', ['freeze', changed]],
  ['another amount', { totalCents: () => 4050 }, 'fresh', ['reload', 'recompute', 'freeze', changed]],
  ['no connection', { knownOffline: () => true }, 'failed', ['recompute', 'freeze', failed]],
  ['a slow answer', { reload: answerAfter(15) }, 'fresh', [checking, 'recompute', 'freeze']],
  ['an answer too late', { reload: answerAfter(60) }, 'failed', [checking, 'recompute', 'freeze', failed]],
  ['no list', { reload: answerAfter(0, false) }, 'failed', ['recompute', 'freeze', failed]],
  ['a failure', { reload: () => Promise.reject(new Error()) }, 'failed', ['recompute', 'freeze', failed]],
  ['a failing price', { recompute: breaks }, 'failed', ['reload', 'freeze', failed]],
  ['a closed screen', { stillOpen: () => false }, 'abandoned', ['reload', 'recompute']],
  ['a screen that cannot be asked', { stillOpen: breaks }, 'fresh', ['reload', 'recompute', 'freeze']],
])('%s', async (_, given, status, expected) => {
  const steps: string[] = [];
  const settled = await preparePromotionsForPayment({
    needed: true,
    knownOffline: () => false,
    reload: async () => steps.push('reload') > 0,
    recompute: () => void steps.push('recompute'),
    freeze: () => void steps.push('freeze'),
    stillOpen: () => true,
    totalCents: () => 4500,
    beforeCents: 4500,
    timeoutMs: 40,
    slowHintMs: 5,
    t: useLanguageStore.getState().t,
    toast: (text) => void steps.push(text),
    alert: (_title, text) => void steps.push(text),
    ...given,
  });
  expect([settled.status, steps]).toEqual([status, expected]);
});
