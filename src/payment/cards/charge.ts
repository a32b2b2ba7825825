import { useCartStore } from '../../cart/cartStore.ts';
import type { ChargedCard, PaymentLeg } from '../../cart/collected/paymentLegs.ts';
import { chargedCardAsLeg, chargedLegParts, isPartialSplitLeg } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { PaymentType } from '../../shop/paymentType.ts';
import type { CardDetails } from '../../terminals/cardDetails.ts';
import { currentAmounts, setError, usePaymentStore } from '../paying/paymentStore.ts';

/** What is asked of a terminal, fixed before it is. */
export interface Charge {
  cents: number;
  type: PaymentType;
  /** Only a part of the rest: the sale goes on after it. */
  isPart: boolean;
  /** What was collected before. */
  legs?: PaymentLeg[];
}

/** The charge for what is due now; null, and said, when nothing is. */
export function nextCharge(): Charge | null {
  const { selectedType, isSplitMode, paidSplitLegs } = usePaymentStore.getState();
  const { chargeCents, dueCents } = currentAmounts();
  setError('');
  if (!selectedType) return null;
  if (chargeCents <= 0) {
    setError(useLanguageStore.getState().t('split_no_open_rest'));
    return null;
  }
  return {
    cents: chargeCents,
    type: selectedType,
    isPart: isPartialSplitLeg({ isSplitMode, chargeCents, dueCents }),
    ...(isSplitMode && paidSplitLegs.length && { legs: paidSplitLegs }),
  };
}

/** An approved card as the cart keeps it until the sale is booked. */
export const chargedCardOf = (
  card: CardDetails,
  { type, legs }: Charge,
  chargedAmountCents: number,
  surplusCents = 0,
): ChargedCard => ({
  ...card,
  chargedAmountCents,
  chargedPaymentTypeId: type.id,
  ...(legs && { chargedSplitLegs: legs }),
  ...(surplusCents > 0 && { terminalTipSurplusCents: surplusCents }),
});

/** The charged card becomes the last of the legs, and the dialog goes on with the rest. */
export function takeAsLeg(legs: PaymentLeg[], leg: PaymentLeg): void {
  usePaymentStore.setState({ paidSplitLegs: [...legs, leg], isSplitMode: true, enteredText: '', errorText: '' });
  useCartStore.getState().takeChargeAsLeg([...legs.filter(({ isDeposit }) => !isDeposit), leg]);
}

/** Adds a charge as a part of the payment. A tip typed at the terminal never enlarges the part itself. */
export function collectChargedLeg(card: ChargedCard, requestedCents: number, chargedCents?: number | null): void {
  const { selectedType, paidSplitLegs, paymentTypes } = usePaymentStore.getState();
  const type = paymentTypes.find(({ id }) => id === card.chargedPaymentTypeId) ?? selectedType;
  const { amountCents, terminalTipCents } = chargedLegParts(requestedCents, chargedCents);
  const leg = chargedCardAsLeg(card, amountCents, type ?? { id: card.chargedPaymentTypeId, name: '' });
  takeAsLeg(paidSplitLegs, { ...leg, ...(terminalTipCents > 0 && { terminalTipCents }) });
}
