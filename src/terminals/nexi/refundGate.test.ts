/*
 * Checks what happens to an earlier credit of unclear outcome before a new refund or charge may
 * start. The recovery is replaced by a stub that answers with `found`, while the pending marker
 * and the list of unbooked refunds are the real ones. Each case sets a marker, chooses an answer,
 * and then looks at the returned action, the alerts, and what is left in both stores.
 */
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { clearNexiPending, getNexiPending, type NexiPendingMarker, setNexiPending } from './nexiPending.ts';
import type { NexiRefundRecovery } from './nexiRecovery.ts';
import { gateNexiRefund, resolveNexiRefundBeforePurchase, showNexiPendingHint } from './refundGate.ts';
import { forgetNexiRefundUnbooked, readNexiRefundUnbooked, rememberNexiRefundUnbooked } from './unbookedRefunds.ts';

/** What the terminal says of the last credit. */
let found: Partial<NexiRefundRecovery>;
// Vitest lifts this call above the imports, so the stub may read `refund` and `found` only when it
// is called; by then both are set.
vi.mock('./nexiRecovery.ts', () => ({ nexiRecoverPendingRefund: async () => ({ pending: refund, ...found }) }));

const refund: NexiPendingMarker = {
  requestId: '41',
  amountCents: 500,
  at: 'then',
  kind: 'PaymentRefund',
  reference: 'r1',
};
const alerts: string[] = [];
const talk = {
  cfg: { terminalIp: '10.0.0.9', terminalPort: 4100, listenPort: 4102, workstationId: 'Kasse' },
  t: useLanguageStore.getState().t,
  // Alerts are gathered as "title: text", so one pattern can check both parts.
  alert: (title: string, text: string) => void alerts.push(`${title}: ${text}`),
};
const gate = (reference: string, amountCents = 500) => gateNexiRefund({ ...talk, reference, amountCents });

beforeEach(() => {
  alerts.length = 0;
  found = { status: 'not_done' };
});
// Marker and list outlive a single test; an entry left for r1 would make the next gate answer
// `already_done`.
afterEach(async () => {
  await clearNexiPending();
  await forgetNexiRefundUnbooked('r1');
});

// The last column says whether the marker survives. It stays while the question is open or the
// credit did not happen, and goes once asking again cannot help: the terminal answered with
// Failure, something else followed, or the credit is known to be done.
test.for<
  [string, Partial<NexiRefundRecovery>, reference: string, result: object, text: RegExp | null, marked: boolean]
>([
  ['did not happen', { status: 'not_done' }, 'r1', { action: 'proceed' }, null, true],
  ['cannot be asked about', { status: 'unknown' }, 'r1', { action: 'stop' }, /ist nicht erreichbar/, true],
  [
    'waits for a busy terminal',
    { status: 'unknown', answered: 'DeviceUnavailable' },
    'r1',
    { action: 'stop' },
    /nicht erreichbar/,
    true,
  ],
  [
    'was forgotten by the terminal',
    { status: 'unknown', answered: 'Failure' },
    'r1',
    { action: 'stop' },
    /Terminal-Beleg prüfen/,
    false,
  ],
  ['is followed by something else', { status: 'unclear' }, 'r1', { action: 'stop' }, /Terminal-Beleg prüfen/, false],
  [
    'was this one',
    { status: 'done' },
    'r1',
    { action: 'already_done', terminalRef: 'RLM-41' },
    /ohne die Karte/,
    false,
  ],
  ['was another one', { status: 'done' }, 'r2', { action: 'stop' }, /noch NICHT gebucht \(Beleg r1\)/, false],
])('an earlier credit %s', async ([, recovery, reference, result, text, marked], { service: _ }) => {
  await setNexiPending(refund);
  found = recovery;
  expect(await gate(reference)).toEqual(result);
  // A null text stands for no alert at all, as the pattern then matches only an empty string.
  expect(alerts.join()).toMatch(text ?? /^$/);
  expect(!!(await getNexiPending())).toBe(marked);
  // What the terminal did stays listed until it is booked.
  expect(await readNexiRefundUnbooked()).toHaveLength(recovery.status === 'done' ? 1 : 0);
});

// The unbooked entry is looked at before the open card payment: r1 over 500 is `already_done`
// under its own request 12, not the pending 9. With 501 the entry no longer fits, so the open
// payment stops the refund, which is the second alert.
test('a credit that only lacks its booking is never sent again, whatever else is open', async ({ service: _ }) => {
  await rememberNexiRefundUnbooked({ reference: 'r1', amountCents: 500, requestId: '12', at: '' });
  await setNexiPending({ requestId: '9', amountCents: 1, at: '', kind: 'CardPayment' });
  expect(await gate('r1')).toEqual({ action: 'already_done', terminalRef: 'RLM-12' });
  expect(await gate('r1', 501)).toEqual({ action: 'stop' });
  expect(alerts[1]).toMatch(/^⚠️ .*Kartenzahlung am Nexi-Terminal ist noch nicht geklärt/);
});

// Only an unknown outcome holds up the charge. A credit that was done lets it continue but is
// listed first, so its booking is not forgotten.
test.for<[NexiRefundRecovery['status'], 'continue' | 'stop', listed: number]>([
  ['none', 'continue', 0],
  ['unknown', 'stop', 0],
  ['unclear', 'continue', 0],
  ['done', 'continue', 1],
])('before a charge, an earlier credit that is %s', async ([status, result, listed], { service: _ }) => {
  await setNexiPending(refund);
  found = { status };
  expect(await resolveNexiRefundBeforePurchase(talk)).toBe(result);
  expect(await readNexiRefundUnbooked()).toHaveLength(listed);
});

// The repeated charge returns false and adds no alert, and so does null. The refund has a request
// id of its own and is told of in other words, which makes two alerts from four calls.
test('an open payment is told of once, and a refund sends nobody to charge a card', () => {
  const charge = { ...refund, requestId: '50', kind: 'CardPayment' };
  expect([
    showNexiPendingHint(charge, talk),
    showNexiPendingHint(charge, talk),
    showNexiPendingHint(null, talk),
  ]).toEqual([true, false, false]);
  showNexiPendingHint({ ...refund, requestId: '51' }, talk);
  expect(alerts).toEqual([
    expect.stringMatching(/^Nexi: Eine Kartenzahlung über CHF 5\.00/),
    expect.stringMatching(/^Nexi: Der Ausgang der letzten Gutschrift/),
  ]);
});
