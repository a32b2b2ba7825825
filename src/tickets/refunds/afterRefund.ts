import { formatChf, formatFrancs } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { type AlertButton, showAlert, showToast } from '../../platform/notices.ts';
import { type Fields, fieldsOf, isRecord, textOf } from '../../platform/outsideData.ts';
import { briefly } from '../../platform/surely.ts';
import { openCashDrawer } from '../../printing/cashDrawer.ts';
import { endWish, noteOfWish } from '../../service/openChoices.ts';
import { forgetNexiRefund } from '../../terminals/nexi/nexiRefunds.ts';
import { printGiftCard, printStorno, slipPrinter } from '../slips.ts';
import { doneCentsOf } from './cardRefundDone.ts';
import type { OpenRefund, RefundAnswer, RefundBooking } from './refundBooking.ts';
import { refundCentsOf } from './refundLegs.ts';
import { tellError, text } from './refundTalk.ts';

/** What follows a booked refund: slips, drawer, and what the cashier has to know and do. */

interface GiftCard {
  code: string;
  cents: number;
}

/** What the service says of the refund. */
interface Booked {
  storno: Fields | null;
  giftCard: GiftCard | null;
  refundCents: number;
  cardRefundCents: number;
  /** What went back to a customer's card; null where none was involved. */
  customerCardCents: number | null;
  /** To be paid out beside what went to cards. */
  cashRestCents: number;
  /** The service did not say how much of it the cards got. */
  splitUnconfirmed: boolean;
  isFound: boolean;
}

function readBooked({ said: answer, isFound }: RefundAnswer, { method, body }: RefundBooking): Booked {
  const giftCard = fieldsOf(answer.giftCard);
  const code = textOf(giftCard.code);
  const splits = method === 'CARD' && !!body.cardRefunds;
  const paysRest = method === 'CUSTOMER_CARD' || (splits && !!answer.cardSplit);
  const customerCard = method === 'CUSTOMER_CARD' && isRecord(answer.customerCardRefund);
  return {
    storno: isRecord(answer.storno) ? answer.storno : null,
    giftCard: code ? { code, cents: refundCentsOf(giftCard.amountCents) } : null,
    refundCents: refundCentsOf(answer.refundCents),
    cardRefundCents: refundCentsOf(answer.cardRefundCents),
    customerCardCents: customerCard ? refundCentsOf(fieldsOf(answer.customerCardRefund).refundedCents) : null,
    cashRestCents: paysRest ? refundCentsOf(answer.cashRefundCents) : 0,
    splitUnconfirmed: splits && !answer.cardSplit,
    isFound: !!isFound,
  };
}

function tellCustomerCard({ customerCardCents, cashRestCents }: Booked): void {
  if (customerCardCents === null) return;
  const amount = formatFrancs(customerCardCents);
  const cash = formatFrancs(cashRestCents);
  if (!cashRestCents) showToast(text('ccb_refunded', { amount }), { long: true });
  else showAlert(text('ccb_refund_to_card'), text('ccb_refund_cash_rest', { card: amount, cash }));
}

/** A paper or the drawer, with what staff read when it does not come out or open. */
interface Step {
  name: string;
  isPaper: boolean;
  run: () => Promise<void>;
}

function stepsOf({ method, share }: RefundBooking, { storno, giftCard, cashRestCents }: Booked): Step[] {
  const steps: Step[] = [];
  const paper = (name: string, run: Step['run']) => steps.push({ name, isPaper: true, run });
  if (storno && slipPrinter()) paper(text('storno_receipt_footer'), () => printStorno(storno, share));
  if (giftCard && method === 'GIFTCARD') {
    const { code, cents } = giftCard;
    paper(`${text('voucher')} ${code} · ${formatChf(cents)}`, () => printGiftCard(code, cents));
  }
  if (method === 'CASH' || cashRestCents > 0)
    steps.push({ name: text('drawer_open_failed'), isPaper: false, run: () => openCashDrawer() });
  return steps;
}

/** Tries each of them, whatever becomes of the others, and answers what is still to be done. */
async function printAndOpen(steps: Step[]): Promise<Step[]> {
  const undone = new Set<Step>();
  const attempt = async (step: Step) => {
    try {
      await step.run();
    } catch (error) {
      console.warn('[Refund] print failed:', messageOf(error));
      undone.add(step);
    }
  };
  // The guest's money does not wait for the paper.
  const opening = steps.filter(({ isPaper }) => !isPaper).map(attempt);
  for (const step of steps) if (step.isPaper) await attempt(step);
  await Promise.all(opening);
  return steps.filter((step) => undone.has(step));
}

async function forgetNexi({ orderNumber, legs }: RefundBooking): Promise<void> {
  const own = legs.filter(({ provider, key }) => provider === 'nexi' && key).map(({ key }) => key);
  for (const key of new Set([`refund-${orderNumber}`, ...own]))
    await forgetNexiRefund(key).catch((error) => console.warn('[Refund] Nexi-Merker nicht entfernt', messageOf(error)));
}

interface Message {
  title: string;
  text?: string;
  /** Leads on from an exchange. */
  goesOn?: true;
}

function closingMessage({ method, isExchange, isScheduled, legs }: RefundBooking, booked: Booked): Message {
  const { giftCard, splitUnconfirmed, cashRestCents, cardRefundCents, refundCents, isFound } = booked;
  const scheduled = text('postfinance_refund_processing');
  // Its code is named once. Whoever missed it finds it where all gift cards are listed.
  if (method === 'GIFTCARD' && isFound)
    return {
      title: text('refund_done'),
      text: text('refund_giftcard_code_lost', { amount: formatFrancs(refundCents) }),
    };
  if (method === 'GIFTCARD' && !giftCard) return { title: text('error'), text: text('refund_giftcard_server_old') };
  if (isExchange && giftCard) {
    const about = { code: giftCard.code, amount: formatFrancs(giftCard.cents) };
    return { title: text('exchange_button'), text: text('exchange_next_hint', about), goesOn: true };
  }
  if (splitUnconfirmed) {
    console.error('[Refund] Aufteilung Karte/Bar vom Server nicht bestätigt');
    const amounts = { card: formatFrancs(doneCentsOf(legs)), total: formatFrancs(refundCents) };
    return { title: text('refund_split_unconfirmed_title'), text: text('refund_split_unconfirmed_msg', amounts) };
  }
  if (method === 'CARD' && cashRestCents > 0) {
    const amounts = { card: formatFrancs(cardRefundCents), cash: formatFrancs(cashRestCents) };
    const rest = text('refund_card_cash_rest_msg', amounts);
    return { title: text('refund_card_cash_rest_title'), text: isScheduled ? `${rest}\n\n${scheduled}` : rest };
  }
  return { title: text('refund_done'), ...(isScheduled && { text: scheduled }) };
}

/** Refunds whose closing message is still to be read. */
const unread = new Set<string>();
export const isUnread = (orderId: string): boolean => unread.has(orderId);

/** What the cashier pays out of the drawer. */
const cashOf = ({ method }: RefundBooking, { refundCents, cashRestCents }: Booked): number =>
  method === 'CASH' ? refundCents : cashRestCents;

const missingText = (undone: Step[]): string =>
  undone.length ? `${text('print_failed')}:\n${undone.map(({ name }) => name).join('\n')}` : '';

/** "Bon POS-12 · CHF 48.00 · 17.03.2026, 09:05" */
function receiptText({ at, noted: { receipt, orderNumber } }: OpenRefund, { refundCents }: Booked): string {
  const time = new Date(at).toLocaleString('de-CH', { dateStyle: 'medium', timeStyle: 'short' });
  return [`${text('offline_failed_bon')} ${receipt || orderNumber}`, formatChf(refundCents), time].join(' · ');
}

function paragraphsOf(
  refund: OpenRefund,
  booked: Booked,
  message: Message,
  isOld: boolean,
): (string | false | undefined)[] {
  const { method, isExchange, share } = refund.noted;
  const { giftCard } = booked;
  const cashCents = cashOf(refund.noted, booked);
  const onCard = !!giftCard && !isExchange && { amount: formatFrancs(giftCard.cents), code: giftCard.code };
  return [
    isOld && receiptText(refund, booked),
    message.text,
    onCard && text('refund_on_giftcard', onCard),
    isOld && cashCents > 0
      ? text('refund_maybe_paid', { cash: formatFrancs(cashCents) })
      : method === 'CASH' && cashCents > 0 && `${text('cash')}: ${formatChf(cashCents)}`,
    share && text('refund_giftcard_share', share),
  ];
}

/**
 * Answers once the closing message shows; `toCheckout` opens the selling screen. Slips and drawer come by themselves only the
 * first time: whoever finds a refund after a restart may have paid it out already, or a colleague has at another register.
 */
export async function followRefund(refund: OpenRefund, answer: RefundAnswer, toCheckout: () => void): Promise<void> {
  const { noted: booking } = refund;
  const { orderId } = booking;
  const booked = readBooked(answer, booking);
  const isOld = !!booking.followed || booked.isFound;
  unread.add(orderId);
  const steps = stepsOf(booking, booked);
  let undone: Step[] = [];
  if (!isOld) {
    await briefly(noteOfWish(refund, { ...booking, followed: answer }));
    tellCustomerCard(booked);
    undone = await printAndOpen(steps);
  }
  await forgetNexi(booking);

  const mayBePaid = isOld && cashOf(booking, booked) > 0;
  const message: Message = mayBePaid ? { title: text('refund_done') } : closingMessage(booking, booked);
  const read = () => {
    unread.delete(orderId);
    void endWish(refund);
  };
  const goOn = () => {
    read();
    toCheckout();
  };
  const payOut = async () => {
    read();
    const failed = missingText(await printAndOpen(steps));
    if (failed) tellError(failed);
  };
  const tell = (undone: Step[]) => {
    // Nothing else prints it later, and whoever has a gift card pays with its paper.
    const lacksPaper = undone.some(({ isPaper }) => isPaper);
    const buttons: AlertButton[] = message.goesOn
      ? [
          { label: text('close'), kind: 'cancel', onPress: read },
          { label: text('exchange_go_checkout'), onPress: goOn },
        ]
      : [{ label: 'OK', ...((mayBePaid || lacksPaper) && { kind: 'cancel' }), onPress: read }];
    if (mayBePaid) buttons.push({ label: text('drawer_open_action'), kind: 'plain', onPress: () => void payOut() });
    if (lacksPaper) buttons.push({ label: text('print_retry'), onPress: () => void printAndOpen(undone).then(tell) });
    const paragraphs = [...paragraphsOf(refund, booked, message, isOld), missingText(undone)];
    const cashCents = isOld ? 0 : cashOf(booking, booked);
    showAlert(message.title, paragraphs.filter(Boolean).join('\n\n'), buttons, !lacksPaper, cashCents);
  };
  tell(undone);
}
