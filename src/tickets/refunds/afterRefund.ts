import { formatChf, formatFrancs } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { type AlertButton, showAlert, showToast } from '../../platform/notices.ts';
import { type Fields, fieldsOf, isRecord, textOf } from '../../platform/outsideData.ts';
import { openCashDrawer } from '../../printing/cashDrawer.ts';
import { forgetNexiRefund } from '../../terminals/nexi/nexiRefunds.ts';
import { printGiftCard, printStorno, slipPrinter } from '../slips.ts';
import { doneCentsOf } from './cardRefundDone.ts';
import { forgetRefundBooking, noteFollowed, type RefundBooking } from './refundBooking.ts';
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
}

function readBooked(answer: Fields, { method, body }: RefundBooking): Booked {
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
  const { giftCard, splitUnconfirmed, cashRestCents, cardRefundCents, refundCents } = booked;
  const scheduled = text('postfinance_refund_processing');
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
function receiptText({ receipt, orderNumber, followedAt = '' }: RefundBooking, { refundCents }: Booked): string {
  const time = new Date(followedAt).toLocaleString('de-CH', { dateStyle: 'medium', timeStyle: 'short' });
  return [`${text('offline_failed_bon')} ${receipt || orderNumber}`, formatChf(refundCents), time].join(' · ');
}

function paragraphsOf(booking: RefundBooking, booked: Booked, message: Message): (string | false | undefined)[] {
  const { method, isExchange, share, followedAt } = booking;
  const { giftCard } = booked;
  const cashCents = cashOf(booking, booked);
  const onCard = !!giftCard && !isExchange && { amount: formatFrancs(giftCard.cents), code: giftCard.code };
  return [
    followedAt && receiptText(booking, booked),
    message.text,
    onCard && text('refund_on_giftcard', onCard),
    followedAt && cashCents > 0
      ? text('refund_maybe_paid', { cash: formatFrancs(cashCents) })
      : method === 'CASH' && cashCents > 0 && `${text('cash')}: ${formatChf(cashCents)}`,
    share && text('refund_giftcard_share', share),
  ];
}

/**
 * Answers once the closing message shows; `toCheckout` opens the selling screen. Slips and drawer come by themselves only the
 * first time: whoever finds a refund after a restart may have paid it out already.
 */
export async function followRefund(booking: RefundBooking, answer: Fields, toCheckout: () => void): Promise<void> {
  const { orderId, followedAt } = booking;
  const booked = readBooked(answer, booking);
  unread.add(orderId);
  const steps = stepsOf(booking, booked);
  let undone: Step[] = [];
  if (!followedAt) {
    await noteFollowed({ ...booking, followedAt: new Date(now()).toISOString() });
    tellCustomerCard(booked);
    undone = await printAndOpen(steps);
  }
  await forgetNexi(booking);

  const mayBePaid = !!followedAt && cashOf(booking, booked) > 0;
  const message: Message = mayBePaid ? { title: text('refund_done') } : closingMessage(booking, booked);
  const read = () => {
    unread.delete(orderId);
    void forgetRefundBooking(orderId);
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
    const paragraphs = [...paragraphsOf(booking, booked, message), missingText(undone)];
    showAlert(message.title, paragraphs.filter(Boolean).join('\n\n'), buttons, !lacksPaper);
  };
  tell(undone);
}
