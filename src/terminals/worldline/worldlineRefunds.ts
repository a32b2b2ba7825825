import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { TimTransaction } from '../../platform/modules/worldlineTim.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import type { CardRefunds, RefundOutcome, RefundWish } from '../cardDriver.ts';
import { reportTimTxEvent } from '../terminalEvents.ts';
import { findTimAddress } from './timAddress.ts';
import { timReference } from './timCardDetails.ts';
import { dayCloseEnded } from './timDayClose.ts';
import { isTimAvailable, timConnect, timCredit, timGetStatus, timReversal } from './timTerminal.ts';

/** The terminal cannot undo this charge, and has not: the card may be credited instead. */
const IRREVERSIBLE = ['WRONG_STATE', 'UNKNOWN_REFERENCE', 'REFERENCE_AGE', 'ROLLBACK_IMPOSSIBLE'];

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

const codeOf = (error: unknown): string => textOf(fieldsOf(error).code).toUpperCase();

function unclearReversal(amountCents: number, chargeRef: string, code: string): RefundOutcome {
  reportTimTxEvent({
    type: 'REVERSAL_UNCLEAR',
    source: 'POS_REFUND',
    amountCents,
    currency: 'CHF',
    terminalRef: chargeRef || null,
    note: `code=${code || 'unbekannt'}`,
  });
  return { kind: 'failed', text: text('refund_card_unclear', { code: code || text('unknown') }), isUnclear: true };
}

function terminalFailed(error: unknown, isUnclear: boolean): RefundOutcome & { kind: 'failed' } {
  console.warn('[TIM]', error);
  const why = text(codeOf(error) === 'BUSY' ? 'terminal_payment_running_title' : 'nexi_connection_failed');
  return { kind: 'failed', text: text('refund_terminal_failed', { error: why }), isUnclear };
}

/** Undoes the charge where all of it goes back, else credits the card. */
async function move({ cents, isWhole, isRepeated }: RefundWish, chargeRef: string): Promise<RefundOutcome> {
  let result: TimTransaction | undefined;
  if (isWhole && chargeRef) {
    try {
      result = await timReversal(cents, 'CHF', chargeRef);
    } catch (error) {
      const code = codeOf(error);
      // After an earlier try the refusal may mean that the charge is undone already.
      const mayCredit = IRREVERSIBLE.some((word) => code.includes(word)) && !isRepeated;
      if (!mayCredit) return unclearReversal(cents, chargeRef, code);
    }
  }
  try {
    result ??= await timCredit(cents, 'CHF');
  } catch (error) {
    return terminalFailed(error, true);
  }
  if (result.approved && result.committed) return { kind: 'refunded', reference: timReference(result) ?? chargeRef };
  const isUnclear = !!result.approved;
  return { kind: 'failed', text: text('refund_card_unconfirmed'), isUnclear, nothingMoved: !isUnclear };
}

export const worldlineRefunds: CardRefunds = {
  missing: async () => {
    if (!isTimAvailable()) return 'refund_tim_module_missing';
    return (await findTimAddress()) ? null : 'refund_tim_not_configured';
  },
  findsOut: async () => false,
  wasMoved: async () => ((await timGetStatus().catch(() => null))?.busy ? 'working' : undefined),
  begin: async (wish) => {
    const key = wish.terminalRef || wish.chargeRef;
    const address = await findTimAddress();
    if (!address) return { kind: 'failed', text: text('refund_tim_not_configured'), isUnclear: false, key };
    await dayCloseEnded();
    try {
      const options = { tipAllowed: false, dcc: false, posId: '1', userId: 1 };
      await timConnect(address.terminalIp, address.terminalPort, options);
    } catch (error) {
      return { ...terminalFailed(error, false), key };
    }
    return { key, move: () => move(wish, key) };
  },
};
