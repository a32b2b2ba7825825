import { useCartStore } from '../../cart/cartStore.ts';
import {
  type ChargedCard,
  chargedCardAsLeg,
  chargedLegsCents,
  compareRebookAmount,
} from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, formatFrancs, wholeCents } from '../../money.ts';
import { askAboutMoney, showAlert } from '../../platform/notices.ts';
import { reportTimTxEvent } from '../../terminals/terminalEvents.ts';
import { warning } from '../../terminals/warning.ts';
import { paidErrorText } from '../paying/bookingErrors.ts';
import { bookSale } from '../paying/bookSale.ts';
import { currentAmounts, setError, usePaymentStore } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { takeAsLeg } from './charge.ts';

/*
 * A card was charged, or may have been, and the sale is not booked. Nobody but the cashier can tell, by the terminal's
 * receipt.
 */

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

/**
 * Compares a charge with what is due now. True: the cart has grown, so the charge was taken as a part of the payment, and
 * nothing is to be booked yet.
 */
export function rebookAmountHandled(card: ChargedCard): boolean {
  const { settleTotalCents, tipCents, pointsCents } = currentAmounts();
  const compared = compareRebookAmount(card, settleTotalCents + tipCents - pointsCents - chargedLegsCents(card));
  if (compared.kind === 'tip')
    useCartStore.getState().setChargedCard({ ...card, terminalTipSurplusCents: compared.tipCents });
  if (compared.kind !== 'less' && compared.kind !== 'more') return false;

  const amounts = { charged: formatFrancs(compared.chargedCents), due: formatFrancs(compared.dueCents) };
  console.warn('[Payment] Nachbuchung: Betrag weicht ab', amounts);
  if (compared.kind === 'more') {
    const diff = formatFrancs(compared.surplusCents);
    showAlert(text('rebook_amount_title'), text('rebook_charged_more_msg', { ...amounts, diff }));
    return false;
  }
  const { paymentTypes, selectedType } = usePaymentStore.getState();
  const type = paymentTypes.find(({ id }) => id === card.chargedPaymentTypeId) ?? selectedType;
  const leg = chargedCardAsLeg(card, compared.chargedCents, type ?? { id: card.chargedPaymentTypeId, name: '' });
  const terminalTipCents = wholeCents(card.terminalTipSurplusCents);
  takeAsLeg(card.chargedSplitLegs ?? [], { ...leg, ...(terminalTipCents > 0 && { terminalTipCents }) });
  const open = formatFrancs(compared.openCents);
  showAlert(text('rebook_amount_title'), text('rebook_charged_less_msg', { ...amounts, open }));
  return true;
}

/** Tells the back office of a charge. */
export function reportCharge(type: string, card: ChargedCard, note: string = card.terminalProvider): void {
  reportTimTxEvent({
    type,
    source: 'POS_PAYMENT',
    amountCents: wholeCents(card.chargedAmountCents ?? currentAmounts().grandTotalCents),
    currency: 'CHF',
    terminalRef: card.terminalRef || null,
    authCode: card.approvalCode || null,
    cardBrand: card.cardBrand || null,
    cardLast4: card.cardLast4 || null,
    note,
  });
}

const isInCart = ({ terminalRef }: ChargedCard): boolean =>
  useCartStore.getState().chargedCard?.terminalRef === terminalRef;

/** The sale is booked with the charge; what failed before may be asked again. */
const bookCharge = (card: ChargedCard): Promise<void> =>
  payOnce(async () => {
    if (!isInCart(card)) return;
    reportCharge('IN_DOUBT_RESOLVED_YES', card);
    setError('');
    if (rebookAmountHandled(card)) return;
    try {
      await bookSale({ card: useCartStore.getState().chargedCard ?? card });
    } catch (error) {
      setError(warning(`${text('payment_book_failed_retry')}: ${paidErrorText(error)}`));
    }
  });

const dropCharge = (card: ChargedCard): Promise<void> =>
  payOnce(async () => {
    if (!isInCart(card)) return;
    reportCharge('IN_DOUBT_RESOLVED_NO', card);
    setError('');
    useCartStore.getState().setChargedCard(null);
  });

/** "CHF 12.50 · visa ···4242 · 17.03.2026, 09:05". */
export function describeCard({ cardBrand, cardLast4, capturedAt, ...card }: ChargedCard): string {
  const { language } = useLanguageStore.getState();
  const time = new Date(capturedAt).toLocaleString(`${language}-CH`, { dateStyle: 'short', timeStyle: 'short' });
  const name = [cardBrand, cardLast4 && `···${cardLast4}`].filter(Boolean).join(' ');
  // With a tip, as on the terminal's receipt.
  const amount = formatChf(card.chargedAmountCents + wholeCents(card.terminalTipSurplusCents));
  return [amount, name, time].filter(Boolean).join(' · ');
}

/** Asks whether the card in the cart was charged. */
export function askCardChargeConfirm(card: ChargedCard): void {
  askAboutMoney(text('payment_confirm_title'), text('payment_confirm_question'), [
    { label: text('no'), kind: 'cancel', onPress: () => void dropCharge(card) },
    { label: text('yes'), onPress: () => void bookCharge(card) },
  ]);
}

/** True, and asked about, when the cart holds a charged card: nothing else may pay for it. */
export function chargedCardWaits(): boolean {
  const { chargedCard } = useCartStore.getState();
  if (!chargedCard) return false;
  setError(warning(text('payment_already_charged_rebook')));
  askCardChargeConfirm(chargedCard);
  return true;
}
