import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import type { SumUpCheckoutResult } from '../../platform/modules/sumUp.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { randomCode } from '../../terminals/randomCode.ts';
import {
  extractSumUpCardDetails,
  getSumUpPendingCharge,
  type SumUpPendingCharge,
  setSumUpPendingCharge,
  sumUpCheckout,
  sumUpLaunchExternalApp,
} from '../../terminals/sumup/sumUp.ts';
import { reportTimTxEvent } from '../../terminals/terminalEvents.ts';
import { setError } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { giftCardSaleBlocked } from '../paying/saleGuard.ts';
import { loadedTicketChangedBlocked } from '../paying/ticketGuard.ts';
import { atTerminal, chargeErrorText, readEarlier, type TerminalWork, tellBookingFailed } from './atTerminal.ts';
import { type Charge, chargedCardOf, nextCharge } from './charge.ts';
import { askCardChargeConfirm, warning } from './chargeQuestions.ts';

const TITLE = 'Velnora POS';
const FAILED = 'SumUp Zahlung fehlgeschlagen';
const LONGEST_NOTE = 480;

const text = (key: string): string => useLanguageStore.getState().t(key);

function report(type: string, charge: Charge, note: string, about: object = {}): void {
  const event = { type, source: 'POS_PAYMENT', amountCents: charge.cents, currency: 'CHF' } as const;
  reportTimTxEvent({ ...event, ...about, note: `sumup: ${note}`.slice(0, LONGEST_NOTE) });
}

/** A checkout that failed says by its code whether the card may have been charged. */
async function tellCheckoutFailed(error: unknown, charge: Charge): Promise<void> {
  const code = textOf(fieldsOf(error).code);
  const isUnclear = code === 'RESULT_ERROR';
  if (!isUnclear) await setSumUpPendingCharge(null);
  if (code !== 'BUSY') report(isUnclear ? 'IN_DOUBT' : 'SUMUP_CHECKOUT_FAILED', charge, `${code} ${messageOf(error)}`);
  if (code === 'BUSY') setError(text('sumup_busy'));
  else if (isUnclear) setError(warning(text('sumup_result_unclear')));
  else if (code === 'NOT_LOGGED_IN') setError(text('sumup_not_connected'));
  else setError(`${FAILED}: ${messageOf(error)}`);
}

async function pay(charge: Charge, { settle }: TerminalWork): Promise<void> {
  const pending = await readEarlier(getSumUpPendingCharge);
  if (pending === undefined) return;
  if (pending) return askAboutPending(pending, charge);
  const txId = `pos-${now()}-${randomCode()}`;
  await setSumUpPendingCharge({
    txId,
    amountCents: charge.cents,
    title: TITLE,
    at: new Date(now()).toISOString(),
  });
  let result: SumUpCheckoutResult;
  try {
    result = await sumUpCheckout(formatFrancs(charge.cents), TITLE, txId);
  } catch (error) {
    return tellCheckoutFailed(error, charge);
  }
  const card = chargedCardOf(extractSumUpCardDetails(result), charge, charge.cents);
  useCartStore.getState().setChargedCard(card);
  await setSumUpPendingCharge(null);
  try {
    await settle(card, charge);
  } catch (error) {
    const reason = chargeErrorText(error, FAILED);
    const { terminalRef, cardBrand, cardLast4 } = card;
    report('CHARGED_BOOKING_FAILED', charge, reason, { terminalRef, cardBrand, cardLast4 });
    tellBookingFailed(card, reason);
  }
}

/** An earlier checkout may have charged a card; a new one would take the place of its marker. */
async function askAboutPending(pending: SumUpPendingCharge, charge: Charge): Promise<void> {
  const amountCents = wholeCents(pending.amountCents);
  const details = { terminalRef: pending.txId, approvalCode: null, cardBrand: null, cardLast4: null };
  const card = chargedCardOf({ ...details, capturedAt: pending.at, terminalProvider: 'sumup' }, charge, amountCents);
  useCartStore.getState().setChargedCard(card);
  await setSumUpPendingCharge(null);
  setError(warning(text('sumup_result_unclear')));
  askCardChargeConfirm(card, {
    restoreMarker: () => void setSumUpPendingCharge(pending),
    onNotCharged: () => void handleSumUpPayment(),
  });
}

export const handleSumUpPayment = (): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked() || (await loadedTicketChangedBlocked('pay'))) return;
    const charge = nextCharge();
    if (charge) await atTerminal('sumup', (terminal) => pay(charge, terminal));
  });

/** Where the reader is not signed in, the maker's own app can take the payment. The register hears nothing of it. */
export const handleOpenSumUpApp = (): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked() || (await loadedTicketChangedBlocked('pay'))) return;
    setError('');
    try {
      await sumUpLaunchExternalApp();
    } catch (error) {
      setError(messageOf(error) || 'SumUp-App konnte nicht geoeffnet werden');
    }
  });
