import { afterEach, expect } from 'vitest';
import { NEXI_ADDRESS } from '../../../demo/terminals/nexiSockets.ts';
import type { NexiTerminal, NexiTrouble } from '../../../demo/terminals/nexiTerminal.ts';
import { test as base } from '../../../fixtures/shop.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { isNexiBusy } from './nexiExchange.ts';
import { clearNexiPending, getNexiPending, type NexiPendingMarker, setNexiPending } from './nexiPending.ts';
import { nexiRecoverPending, nexiRecoverPendingRefund } from './nexiRecovery.ts';
import { nexiGetStatus, nexiPurchase, nexiRefund } from './nexiTerminal.ts';

interface Terminal {
  terminal: NexiTerminal;
  config: NexiConfig;
}

const test = base.extend<{ nexi: Terminal }>({
  nexi: async ({ service: { shop } }, use) =>
    use({
      terminal: shop.terminals.nexi,
      config: { terminalIp: NEXI_ADDRESS, terminalPort: 4100, listenPort: 1, workstationId: 'Kasse "1"' },
    }),
});
afterEach(() => clearNexiPending());

test('a card is charged, and what the terminal prints and shows comes along', async ({
  nexi: { terminal, config },
}) => {
  terminal.reader.guests.push({ card: 'mastercard', tipCents: 100 });
  const shown: string[][] = [];
  const result = await nexiPurchase(config, 1250, { reference: 'pos-1', onDisplay: (lines) => shown.push(lines) });
  expect(result).toMatchObject({ approved: true, overallResult: 'Success', finalTotalCents: 1350 });
  expect(result.card).toMatchObject({
    terminalRef: '70000000001',
    approvalCode: '000001',
    cardBrand: 'mastercard',
    cardLast4: '4444',
    terminalTipExtraCents: 100,
    terminalId: '28374651',
  });
  expect(result.card?.cardholderReceipt).toContain('Total-EFT CHF: 13.50');
  expect(shown).toEqual([['Karte bitte', 'CHF 12.50']]);
  expect([terminal.reader.book.length, isNexiBusy()]).toEqual([1, false]);
  // Whoever gets the answer forgets it, in the step that keeps the charge.
  expect(await getNexiPending()).toMatchObject({ kind: 'CardPayment', amountCents: 1250 });
});

test.for<[NexiTrouble, code: string | undefined, marker: string | undefined]>([
  ['cutBefore', undefined, 'CardPayment'],
  ['cutAfter', undefined, 'CardPayment'],
])(
  '%s: the outcome is unclear, and the marker stays',
  async ([trouble, code, kind], { nexi: { terminal, config } }) => {
    terminal.troubles.add(trouble);
    terminal.reader.guests.push({ card: 'visa' });
    const error = await nexiPurchase(config, 500, { reference: 'a&b' }).catch((reason) => reason);
    expect(error).toMatchObject({ indeterminate: true, message: expect.stringContaining('NICHT erneut belasten') });
    expect(error.code).toBe(code);
    expect(await getNexiPending()).toMatchObject({
      kind,
      amountCents: 500,
      reference: 'a&b',
      terminalIp: NEXI_ADDRESS,
    });
  },
);

test('a terminal that is not there leaves no marker, and one that works refuses the next request', async ({
  nexi: { terminal, config },
}) => {
  await expect(nexiRefund({ ...config, terminalPort: 1 }, 500)).rejects.toMatchObject({ code: 'NEXI_UNREACHABLE' });
  expect(await getNexiPending()).toBe(null);

  const charge = nexiPurchase(config, 500);
  await expect(nexiGetStatus(config)).rejects.toMatchObject({ code: 'NEXI_BUSY' });
  await expect.poll(() => terminal.reader.wish).toBeDefined();
  terminal.reader.decide('cancelled');
  expect(await charge).toMatchObject({ approved: false, overallResult: 'Aborted' });
});

/** Lets a request end without an answer, then asks what became of it. */
async function loseAnswer({ terminal, config }: Terminal, trouble: NexiTrouble, send = nexiPurchase): Promise<void> {
  terminal.troubles.add(trouble);
  terminal.reader.guests.push({ card: 'visa' });
  await expect(send(config, 500, { reference: 'r1' })).rejects.toMatchObject({ indeterminate: true });
  terminal.troubles.delete(trouble);
}

test('a charge whose answer got lost is found, with its card', async ({ nexi }) => {
  await loseAnswer(nexi, 'cutAfter');
  expect(await nexiRecoverPending(nexi.config)).toMatchObject({
    status: 'success',
    card: { terminalRef: '70000000001', cardBrand: 'visa', requestedTotalCents: 500, terminalTipExtraCents: 0 },
    receipt: expect.arrayContaining(['Total-EFT CHF: 5.00']),
  });
  expect([nexi.terminal.reader.book.length, (await getNexiPending())?.amountCents]).toEqual([1, 500]);
});

test('a success without reference stays marked, and its card is read from the receipt', async ({ nexi }) => {
  const { terminal, config } = nexi;
  terminal.troubles.add('nameless');
  terminal.reader.guests.push({ card: 'visa' });
  expect(await nexiPurchase(config, 500)).toMatchObject({ approved: false, overallResult: 'Success' });
  expect(await nexiRecoverPending(config)).toMatchObject({
    status: 'success',
    card: { terminalRef: '70000000001', approvalCode: '000001', cardBrand: 'visa', cardLast4: '1111' },
  });
});

test.for<[name: string, prepare: (nexi: Terminal) => unknown, status: string, marked: boolean]>([
  ['it never arrived and another charge followed', ({ terminal }) => terminal.chargeElsewhere(100), 'manual', true],
  ['the terminal was asked for its status since', ({ config }) => nexiGetStatus(config), 'manual', true],
  ['the terminal was replaced', ({ terminal }) => terminal.troubles.add('forgetful'), 'unknown', true],
  ['the terminal was signed out', ({ terminal }) => terminal.troubles.add('signedOut'), 'manual', true],
  [
    'a later transaction of this register stands there',
    async ({ terminal, config }) => {
      const pending = await getNexiPending();
      terminal.reader.guests.push('declined');
      await nexiPurchase(config, 100);
      await setNexiPending(pending);
    },
    'failed',
    false,
  ],
])('a charge without answer: %s', async ([, prepare, status, marked], { nexi }) => {
  await loseAnswer(nexi, 'cutBefore');
  nexi.terminal.reader.guests.length = 0;
  await prepare(nexi);
  expect(await nexiRecoverPending(nexi.config)).toMatchObject({ status });
  expect(!!(await getNexiPending())).toBe(marked);
});

test('a credit without answer keeps its marker until it is settled, and blocks no other credit', async ({ nexi }) => {
  await loseAnswer(nexi, 'cutAfter', nexiRefund);
  expect(await nexiRecoverPending(nexi.config)).toMatchObject({ status: 'refund' });
  expect(await nexiRecoverPendingRefund(nexi.config)).toMatchObject({ status: 'done' });
  expect(await getNexiPending()).toMatchObject<Partial<NexiPendingMarker>>({ kind: 'PaymentRefund', reference: 'r1' });

  await setNexiPending({ requestId: '7', amountCents: 1, at: '', kind: 'CardPayment' });
  await expect(nexiRefund(nexi.config, 100)).rejects.toMatchObject({ code: 'NEXI_PURCHASE_PENDING' });
});
