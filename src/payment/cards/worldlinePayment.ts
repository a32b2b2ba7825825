import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { linesOf, printTerminalReceipts } from '../../printing/terminalReceipts.ts';
import { reportTimTxEvent, type TerminalTxEvent } from '../../terminals/terminalEvents.ts';
import {
  clearTimPurchase,
  markTimPurchase,
  tellInterruptedTimPurchase,
} from '../../terminals/worldline/openPurchase.ts';
import { extractTimCardDetails } from '../../terminals/worldline/timCardDetails.ts';
import { isTimAvailable, timConnect, timPurchase } from '../../terminals/worldline/timTerminal.ts';
import { setError } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { giftCardSaleBlocked } from '../paying/saleGuard.ts';
import { loadedTicketChangedBlocked } from '../paying/ticketGuard.ts';
import { atTerminal, chargeErrorText, readEarlier, type TerminalWork, tellBookingFailed } from './atTerminal.ts';
import { useCardTerminals, type WorldlineConfig } from './cardTerminals.ts';
import { type Charge, chargedCardOf, nextCharge } from './charge.ts';
import { askCardChargeConfirm, warning } from './chargeQuestions.ts';
import { reconcileTimCharge } from './reconcileTimCharge.ts';
import { tellShortfall } from './shortfall.ts';

const text = (key: string): string => useLanguageStore.getState().t(key);

const report = (type: string, { cents }: Charge, more: Partial<TerminalTxEvent>): void =>
  reportTimTxEvent({ type, source: 'POS_PAYMENT', amountCents: cents, currency: 'CHF', ...more });

async function purchase({ terminalIp, terminalPort }: WorldlineConfig, { cents }: Charge) {
  await timConnect(terminalIp, terminalPort, { tipAllowed: true });
  await markTimPurchase(cents);
  try {
    return await timPurchase(cents, 'CHF', 0);
  } catch (error) {
    await clearTimPurchase();
    throw error;
  }
}

async function charge(config: WorldlineConfig, wanted: Charge, { settle }: TerminalWork): Promise<void> {
  // What the last run left has to be read first: the new marker takes its place.
  if ((await readEarlier(tellInterruptedTimPurchase)) !== false) return;
  let result: Awaited<ReturnType<typeof purchase>>;
  try {
    result = await purchase(config, wanted);
  } catch (error) {
    const reason = chargeErrorText(error, text('worldline_payment_failed'));
    return setError(`${reason}\n${text('payment_check_terminal_before_retry')}`);
  }

  if (!result.approved) {
    await clearTimPurchase();
    const terminalRef = result.sixTrxRefNum || result.acqTransRef || null;
    if (!result.rolledBack) {
      report('AUTH_DECLINED', wanted, { terminalRef });
      return setError(text('payment_declined'));
    }
    report('ROLLED_BACK', wanted, { terminalRef, authCode: result.authCode ?? null });
    return setError(warning(text('payment_auth_rolled_back')));
  }

  const compared = reconcileTimCharge(wanted.cents, result.amountMinorUnits, result.currency);
  const card = chargedCardOf(extractTimCardDetails(result), wanted, wanted.cents, compared.surplusCents);
  useCartStore.getState().setChargedCard(card);
  await clearTimPurchase();
  const { terminalRef, approvalCode: authCode, cardBrand, cardLast4 } = card;
  const about = { terminalRef, authCode, cardBrand, cardLast4 };
  if (compared.kind === 'shortfall') tellShortfall(wanted, compared.chargedCents);
  if (result.committed === false) {
    report('IN_DOUBT', wanted, about);
    setError(warning(text('payment_commit_unconfirmed_check')));
    askCardChargeConfirm(card);
    return;
  }
  try {
    await settle(card, wanted, compared.chargedCents);
    void printTerminalReceipts('TIM', linesOf(result.cardholderReceipt), linesOf(result.merchantReceipt));
  } catch (error) {
    const note = chargeErrorText(error, text('worldline_payment_failed'));
    report('CHARGED_BOOKING_FAILED', wanted, { ...about, note });
    tellBookingFailed(card, note);
  }
}

export const handleWordlinePayment = (): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked() || (await loadedTicketChangedBlocked('pay'))) return;
    const { worldlineConfig } = useCardTerminals.getState();
    if (!worldlineConfig) return setError(text('worldline_not_configured'));
    const wanted = nextCharge();
    if (!wanted) return;
    if (!isTimAvailable()) return setError(text('worldline_terminal_unavailable'));
    await atTerminal('worldline', (terminal) => charge(worldlineConfig, wanted, terminal));
  });
