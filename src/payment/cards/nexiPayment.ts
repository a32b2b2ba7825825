import { useCartStore } from '../../cart/cartStore.ts';
import type { ChargedCard } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { showAlert } from '../../platform/notices.ts';
import { printNexiReceipt } from '../../printing/terminalReceipts.ts';
import type { CardDetails } from '../../terminals/cardDetails.ts';
import type { NexiConfig } from '../../terminals/nexi/nexiConfig.ts';
import { NexiError } from '../../terminals/nexi/nexiExchange.ts';
import { startNexiListener } from '../../terminals/nexi/nexiListener.ts';
import { getNexiPending, setNexiPending } from '../../terminals/nexi/nexiPending.ts';
import { type NexiPurchaseRecovery, nexiRecoverPending } from '../../terminals/nexi/nexiRecovery.ts';
import { nexiEnsureLoggedIn, nexiPurchase, nexiTicketReprint } from '../../terminals/nexi/nexiTerminal.ts';
import type { NexiCardResult } from '../../terminals/nexi/opiAnswers.ts';
import { resolveNexiRefundBeforePurchase } from '../../terminals/nexi/refundGate.ts';
import { setError, usePaymentStore } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { giftCardSaleBlocked } from '../paying/saleGuard.ts';
import { loadedTicketChangedBlocked } from '../paying/ticketGuard.ts';
import { atTerminal, chargeErrorText, readEarlier, type TerminalWork, tellBookingFailed } from './atTerminal.ts';
import { useCardTerminals } from './cardTerminals.ts';
import { type Charge, chargedCardOf, nextCharge } from './charge.ts';
import { askCardChargeConfirm, warning } from './chargeQuestions.ts';
import { askNexiManual } from './nexiManualQuestion.ts';
import { tellShortfall } from './shortfall.ts';

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

const showStatus = (statusText: string): void => usePaymentStore.setState({ statusText });
const withDetail = (sentence: string, detail?: string): string => (detail ? `${sentence} (${detail})` : sentence);
const detailText = (detail?: string): string | undefined =>
  detail === 'nexi_busy' ? text('nexi_terminal_busy') : detail;

/** Keeps the charge in the cart, in the write that removes its marker. */
function keeper(charge: Charge, amountOf: (card: CardDetails) => { cents: number; surplusCents?: number }) {
  const kept: { card?: ChargedCard } = {};
  const takeCard = (details: CardDetails): void => {
    const { cents, surplusCents } = amountOf(details);
    kept.card = chargedCardOf(details, charge, cents, surplusCents);
    useCartStore.getState().setChargedCard(kept.card);
  };
  return { kept, takeCard };
}

/** An earlier charge went through; whoever stands here may be another guest. */
function tellFound(card: ChargedCard, recovery: Extract<NexiPurchaseRecovery, { status: 'success' }>): void {
  void printNexiReceipt(recovery.card.cardholderReceipt, recovery.card.merchantReceipt);
  setError(warning(text('nexi_recovered_success')));
  askCardChargeConfirm(card, { restoreMarker: () => void setNexiPending(recovery.pending) });
}

/** Settles what an earlier request left open. False: that has to be decided about first. */
async function isEarlierSettled(config: NexiConfig, charge: Charge, lang: string): Promise<boolean> {
  showStatus(text('nexi_recovery_running'));
  // The tip stays apart: whatever the charge pays for now, the guest gets none of it back.
  const { kept, takeCard } = keeper(charge, ({ finalTotalCents, requestedTotalCents, terminalTipExtraCents = 0 }) => ({
    cents: (finalTotalCents ?? requestedTotalCents ?? charge.cents) - terminalTipExtraCents,
    surplusCents: terminalTipExtraCents,
  }));
  const recovery = await nexiRecoverPending(config, lang, takeCard);
  switch (recovery.status) {
    case 'none':
      return true;
    case 'failed':
      setError(withDetail(text('nexi_recovered_failed'), recovery.detail));
      return true;
    case 'refund': {
      const { t } = useLanguageStore.getState();
      const result = await resolveNexiRefundBeforePurchase({ cfg: config, lang, t, alert: showAlert });
      if (result === 'stop') setError(warning(text('nexi_refund_recovery_unknown')));
      return result === 'continue';
    }
    case 'unknown':
      // A terminal that answers, and still cannot tell, has forgotten it: the cashier decides by its receipt.
      if (recovery.answered && recovery.answered !== 'DeviceUnavailable')
        askNexiManual(recovery, charge, handleNexiPayment);
      else setError(warning(withDetail(text('nexi_recovery_unknown'), detailText(recovery.detail))));
      return false;
    case 'manual':
      askNexiManual(recovery, charge, handleNexiPayment);
      return false;
    case 'success':
      if (kept.card) tellFound(kept.card, recovery);
      return false;
  }
}

/** Charges the card; a terminal that first wants its last receipt printed, or somebody signed in, gets that. */
async function purchase(
  config: NexiConfig,
  charge: Charge,
  lang: string,
  takeCard: (card: CardDetails) => void,
): Promise<NexiCardResult> {
  const reference = `pos-${now()}`;
  const ask = () => {
    showStatus('');
    const onDisplay = (lines: string[]) => showStatus(lines.join(' · '));
    return nexiPurchase(config, charge.cents, { reference, lang, onDisplay, takeCard });
  };
  let result = await ask();
  if (result.overallResult === 'PrintLastTicket') {
    showStatus(text('nexi_reprint_auto'));
    const last = await nexiTicketReprint(config, lang).catch(() => null);
    void printNexiReceipt(last?.cardholderReceipt, last?.merchantReceipt);
    result = await ask();
  }
  if (result.overallResult === 'Loggedout') {
    showStatus(text('nexi_login_auto'));
    if (await nexiEnsureLoggedIn(config, lang)) result = await ask();
  }
  return result;
}

const REFUSALS: Readonly<Record<string, string>> = {
  Aborted: 'nexi_aborted',
  TimedOut: 'nexi_timed_out',
  Loggedout: 'nexi_logged_out',
  PrintLastTicket: 'nexi_device_unavailable',
  DeviceUnavailable: 'nexi_device_unavailable',
};

const refusalText = ({ overallResult, declineInfo }: NexiCardResult): string => {
  const key = Object.hasOwn(REFUSALS, overallResult) ? REFUSALS[overallResult] : undefined;
  return key ? text(key) : withDetail(text('nexi_declined'), declineInfo);
};

function failureText(error: unknown): string {
  if (error instanceof NexiError && error.indeterminate) return warning(error.message);
  const code = error instanceof NexiError ? error.code : undefined;
  const reason =
    code === 'NEXI_BUSY'
      ? text('nexi_terminal_busy')
      : code === 'NEXI_UNREACHABLE'
        ? text('nexi_terminal_unavailable')
        : chargeErrorText(error, text('nexi_failed'));
  return `${reason}\n${text('payment_check_terminal_before_retry')}`;
}

/** What the terminal charged: more than it was asked for is a tip, less is a shortfall. */
function chargedParts(charge: Charge, { finalTotalCents }: CardDetails) {
  const final = finalTotalCents ?? charge.cents;
  return {
    cents: final > 0 ? Math.min(final, charge.cents) : charge.cents,
    surplusCents: charge.isPart ? 0 : Math.max(0, final - charge.cents),
  };
}

async function pay(config: NexiConfig, charge: Charge, terminal: TerminalWork): Promise<void> {
  if ((await readEarlier(getNexiPending)) === undefined) return;
  const lang = useLanguageStore.getState().language.slice(0, 2) || 'de';
  startNexiListener(config.listenPort, config.workstationId, config.terminalIp);
  const { kept, takeCard } = keeper(charge, (card) => chargedParts(charge, card));
  let result: NexiCardResult;
  try {
    if (!(await isEarlierSettled(config, charge, lang)) || (await loadedTicketChangedBlocked('pay'))) return;
    result = await purchase(config, charge, lang, takeCard);
    // A success that names nothing may be a charge: the terminal is asked what it did.
    if (!result.card && result.overallResult === 'Success') {
      await isEarlierSettled(config, charge, lang);
      return;
    }
  } catch (error) {
    return setError(failureText(error));
  }
  const { card } = kept;
  if (!card) return setError(refusalText(result));
  const finalCents = wholeCents(card.finalTotalCents ?? charge.cents);
  if (finalCents > 0 && finalCents < charge.cents) tellShortfall(charge, finalCents);
  try {
    await terminal.settle(card, charge, card.finalTotalCents);
    void printNexiReceipt(result.cardholderReceipt, result.merchantReceipt);
  } catch (error) {
    tellBookingFailed(card, chargeErrorText(error, text('nexi_failed')));
  }
}

export const handleNexiPayment = (): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked()) return;
    const { nexiConfig } = useCardTerminals.getState();
    if (!nexiConfig) return setError(text('nexi_not_configured'));
    const charge = nextCharge();
    if (charge) await atTerminal('nexi', (terminal) => pay(nexiConfig, charge, terminal));
  });
