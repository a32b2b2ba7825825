import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { inOneStep } from '../../platform/storedValues.ts';
import type { ChargeOutcome } from '../../terminals/cardDriver.ts';
import { cardDrivers } from '../../terminals/cardDrivers.ts';
import type { CardProvider } from '../../terminals/cardProviders.ts';
import type { NamedCharge } from '../../terminals/openCharge.ts';
import { randomCode } from '../../terminals/randomCode.ts';
import { setError } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { giftCardSaleBlocked } from '../paying/saleGuard.ts';
import { loadedTicketChangedBlocked } from '../paying/ticketGuard.ts';
import {
  atTerminal,
  chargedErrorText,
  chargeErrorText,
  lockOf,
  type TerminalWork,
  tellBookingFailed,
  terminalTalk,
} from './atTerminal.ts';
import { type Charge, chargedCardOf, nextCharge } from './charge.ts';
import { saleInCart } from './chargedSale.ts';
import { reportCharge } from './chargeQuestions.ts';
import { isUncharged, openChargeWaits } from './openCharges.ts';
import { tellShortfall } from './shortfall.ts';

/*
 * The one road on which a card is charged, whoever made the terminal. The charge is on the disk before the terminal is asked,
 * and goes from there only when its outcome is clear.
 */

const text = (key: string): string => useLanguageStore.getState().t(key);

async function charge(provider: CardProvider, wanted: Charge, terminal: TerminalWork): Promise<void> {
  const driver = cardDrivers[provider];
  const obstacle = await driver.prepare?.(terminalTalk).catch((error) => chargeErrorText(error, text('error')));
  if (obstacle) return setError(obstacle);
  const open: NamedCharge = {
    id: `pos-${now()}-${randomCode()}`,
    amountCents: wanted.cents,
    at: new Date(now()).toISOString(),
    sale: saleInCart(wanted.type.id),
  };
  if (!(await driver.marker.begin(open))) {
    void driver.marker.forget(open.at);
    return setError(text('save_failed'));
  }
  const outcome = await driver
    .charge(open, terminalTalk)
    .catch((error): ChargeOutcome => ({ kind: 'unclear', text: messageOf(error) || text('error') }));

  if (outcome.kind === 'approved') return keep(provider, wanted, open, outcome, terminal);
  if (outcome.kind === 'unclear') return setError(outcome.text);
  if (outcome.kind === 'doubtful') {
    await isUncharged({ provider, open, by: provider }, outcome.fate);
    return;
  }
  await driver.marker.forget(open.at);
  if (outcome.kind === 'declined') {
    console.info('[Payment] Karte abgelehnt:', provider, outcome.reason);
    return setError(text('card_declined'));
  }
  setError(outcome.because ? chargeErrorText(outcome.because, outcome.text) : outcome.text);
}

/** The card is charged: first the cart has it, then the sale is booked, or goes on with its rest. */
async function keep(
  provider: CardProvider,
  wanted: Charge,
  { at }: NamedCharge,
  { charge: charged, receipts }: ChargeOutcome & { kind: 'approved' },
  { settle }: TerminalWork,
): Promise<void> {
  const { marker, bookingFailedNote } = cardDrivers[provider];
  const card = chargedCardOf(charged, wanted.cents, wanted.type.id);
  await inOneStep(() => {
    useCartStore.getState().setChargedCard(card);
    void marker.forget(at);
  });
  const { totalCents } = charged;
  if (totalCents && totalCents < wanted.cents) tellShortfall(wanted, totalCents);
  try {
    await settle(card, wanted, totalCents);
    if (receipts) terminalTalk.print(receipts);
  } catch (error) {
    const reason = chargedErrorText(error);
    if (bookingFailedNote) reportCharge('CHARGED_BOOKING_FAILED', card, bookingFailedNote(reason));
    tellBookingFailed(card, reason);
  }
}

/** Charges the guest's card at this maker's terminal. */
export const payByCard = (provider: CardProvider): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked()) return;
    setError('');
    const payAgain = () => void payByCard(provider);
    if ((await openChargeWaits({ by: provider, payAgain })) || (await loadedTicketChangedBlocked('pay'))) return;
    const wanted = nextCharge();
    if (wanted) await atTerminal(lockOf(provider), (terminal) => charge(provider, wanted, terminal));
  });

/** While the register cannot charge there, the maker's own app may take the payment. The register hears nothing of it. */
export const payInApp = (provider: CardProvider): Promise<void> =>
  payOnce(async () => {
    const { openApp } = cardDrivers[provider];
    if (!openApp || giftCardSaleBlocked() || (await openChargeWaits())) return;
    if (await loadedTicketChangedBlocked('pay')) return;
    setError('');
    try {
      await openApp();
    } catch (error) {
      setError(messageOf(error) || 'SumUp-App konnte nicht geoeffnet werden');
    }
  });

export const handleSumUpPayment = () => payByCard('SUMUP');
export const handleWordlinePayment = () => payByCard('WORLDLINE');
export const handlePostfinancePayment = () => payByCard('POSTFINANCE');
export const handleNexiPayment = () => payByCard('NEXI');
export const handleOpenSumUpApp = () => payInApp('SUMUP');
