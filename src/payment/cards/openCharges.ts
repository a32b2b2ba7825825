import { useCartStore } from '../../cart/cartStore.ts';
import type { ChargedCard } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { sleep } from '../../platform/clock.ts';
import { type AlertButton, askAboutMoney, showAlert } from '../../platform/notices.ts';
import { inOneStep } from '../../platform/storedValues.ts';
import type { ChargeFate, ChargeQuestion } from '../../terminals/cardDriver.ts';
import { cardDrivers } from '../../terminals/cardDrivers.ts';
import { CARD_PROVIDERS, type CardProvider, nameInBooks } from '../../terminals/cardProviders.ts';
import type { NamedCharge, TerminalCharge } from '../../terminals/openCharge.ts';
import { warning } from '../../terminals/warning.ts';
import { bookSale } from '../paying/bookSale.ts';
import { currentAmounts, setError, usePaymentStore } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { atTerminal, chargeErrorText, lockOf, tellBookingFailed, terminalTalk } from './atTerminal.ts';
import { chargedCardOf } from './charge.ts';
import { isSaleInCart } from './chargedSale.ts';
import { describeCard, rebookAmountHandled, reportAnswer } from './chargeQuestions.ts';

/*
 * Charges whose outcome is not clear. They are no money yet: nothing enters the cart before the cashier says so. Each belongs
 * to the sale that it was made for, which is not paid in another way before somebody was asked.
 */

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

/** How a sale is to be paid now. */
export interface Payer {
  /** The terminal that is to charge a card. */
  by?: CardProvider;
  /** Begins that payment once more. */
  payAgain?: () => void;
}

interface Found extends Payer {
  provider: CardProvider;
  open: NamedCharge;
}

/** What the cashier will look into later: until the next start it keeps no other payment back. */
const postponed = new Set<string>();

/** Who pays in another way does not wait for a terminal that is gone. */
const LONGEST_LOOK_MS = 5000;

async function fateOf({ provider, open, by }: Found): Promise<ChargeFate> {
  if (open.found) return { kind: 'charged', charge: open.found };
  const look = cardDrivers[provider].lookUp(open, terminalTalk);
  if (provider === by) return look;
  return Promise.race([look, sleep(LONGEST_LOOK_MS).then((): ChargeFate => ({ kind: 'silent', text: '' }))]);
}

/** Finds out what became of a charge, or has the cashier asked. True: nothing was charged, and the payment goes on. */
async function isUncharged(found: Found): Promise<boolean> {
  let isOver = false;
  await atTerminal(lockOf(found.provider), async () => {
    isOver = await takeFate(found, await fateOf(found));
  });
  return isOver;
}

/** The same once the terminal has told what it knows. */
export async function takeFate(found: Found, fate: ChargeFate): Promise<boolean> {
  const { provider, open, by } = found;
  const { marker } = cardDrivers[provider];
  if (fate.kind === 'uncharged') {
    await marker.forget(open.at);
    if (fate.text) setError(fate.text);
    return true;
  }
  if (fate.kind === 'silent') {
    // It will tell as soon as it is there again.
    if (provider === by) setError(fate.text);
    else ask(found);
    return false;
  }
  if (fate.kind === 'charged') {
    await marker.note(open.at, fate.charge);
    if (fate.receipts) terminalTalk.print(fate.receipts);
    ask(found, fate.charge);
  } else ask(found, fate.charge, fate.question);
  return false;
}

/** The charge as far as its marker tells of it. */
const markedCharge = (provider: CardProvider, { id, at, amountCents }: NamedCharge): TerminalCharge => ({
  card: {
    terminalRef: id,
    approvalCode: null,
    cardBrand: null,
    cardLast4: null,
    capturedAt: at,
    terminalProvider: nameInBooks(provider),
  },
  cents: wholeCents(amountCents),
  totalCents: null,
});

function ask(found: Found, charge = markedCharge(found.provider, found.open), question?: ChargeQuestion): void {
  const { provider, open, by, payAgain } = found;
  const { selectedType } = usePaymentStore.getState();
  const { items } = useCartStore.getState();
  const card = chargedCardOf(charge, wholeCents(open.amountCents), open.sale?.paymentTypeId ?? selectedType?.id ?? '');

  /** Does what the cashier says, unless the charge is settled by now, or the cart holds another sale. */
  const answered = (act: () => Promise<void>) => async () => {
    await payOnce(async () => {
      if ((await cardDrivers[provider].marker.read())?.at !== open.at) return;
      if (useCartStore.getState().items === items) await act();
      else ask(found, charge, question);
    });
  };
  const book = answered(() => bookCharge(found, card));
  const drop = answered(async () => {
    reportAnswer('IN_DOUBT_RESOLVED_NO', card);
    await cardDrivers[provider].marker.forget(open.at);
    setError(question?.afterNo ?? '');
  });
  const dropAndGoOn = async () => {
    await drop();
    if (payAgain && question?.goesOn !== false) payAgain();
    if (question) setError(question.afterNo);
  };
  const postpone = () => {
    postponed.add(open.at);
    setError(provider === by ? (question?.afterLater ?? '') : '');
  };

  const amounts = { charged: formatFrancs(card.chargedAmountCents), due: formatFrancs(currentAmounts().dueCents) };
  const isOwn = isSaleInCart(open.sale);
  const buttons: AlertButton[] = [
    { label: question?.no ?? text('no'), kind: 'cancel', onPress: () => void dropAndGoOn() },
    { label: isOwn ? (question?.yes ?? text('yes')) : text('charge_pays_this_sale'), onPress: () => void book() },
  ];
  if (!isOwn)
    buttons.push({
      label: text('charge_pays_no_sale'),
      onPress: () => void answered(async () => tellRefund(found, card))(),
    });
  buttons.push({ label: text('pf_pending_later'), kind: 'later', onPress: postpone });
  const wanted = question?.text ?? text('payment_confirm_question');
  setError(question ? '' : warning(cardDrivers[provider].foundText(open)));
  askAboutMoney(
    question?.title ?? text('payment_confirm_title'),
    isOwn ? wanted : `${wanted}\n\n${text('charge_of_other_sale', amounts)}`,
    buttons,
    question?.evidence ?? describeCard(card),
  );
}

/** The sale in the cart is booked with the charge, which from here on is money of this sale. */
async function bookCharge({ provider, open }: Found, card: ChargedCard): Promise<void> {
  reportAnswer('IN_DOUBT_RESOLVED_YES', card);
  await inOneStep(() => {
    useCartStore.getState().setChargedCard(card);
    void cardDrivers[provider].marker.forget(open.at);
  });
  setError('');
  if (rebookAmountHandled(card)) return;
  try {
    await bookSale({ card: useCartStore.getState().chargedCard ?? card });
  } catch (error) {
    tellBookingFailed(card, chargeErrorText(error, text('error')));
  }
}

/** No open sale wants the charge: the guest gets it back by hand. The marker stays until somebody has read that. */
function tellRefund({ provider, open }: Found, card: ChargedCard): void {
  reportAnswer('CHARGED_WITHOUT_SALE', card);
  setError('');
  const forget = () => void cardDrivers[provider].marker.forget(open.at);
  showAlert(
    text('charge_refund_title'),
    `${text('charge_refund_due')}\n\n${describeCard(card)}`,
    [{ label: 'OK', onPress: forget }],
    false,
  );
}

/**
 * True, and asked about, when a card may have been charged and that has to be settled before the sale is paid like this: at
 * the same terminal always, at another one until somebody has looked at it, in any other way for the same sale.
 */
export async function openChargeWaits(payer: Payer = {}): Promise<boolean> {
  const { by } = payer;
  for (const provider of CARD_PROVIDERS) {
    const read = cardDrivers[provider].marker.read();
    const open = await read.catch(() => (provider === by ? undefined : null));
    if (open === undefined) {
      setError(text('error'));
      return true;
    }
    const isMeant = provider === by || (open && !postponed.has(open.at) && (by || isSaleInCart(open.sale)));
    if (open && isMeant && !(await isUncharged({ ...payer, provider, open }))) return true;
  }
  return false;
}
