import type { CartLine } from '../../cart/lines/cartLine.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { isRecord, parsedJson, recordsOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { storedList, traceOnDisk, writeWithChanges } from '../../platform/storedValues.ts';
import { briefly } from '../../platform/surely.ts';
import { currentLocationId } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { isVoucherSaleLine, type MenuProduct } from '../../shop/products/catalogue.ts';
import type { PunchCardMeta } from '../../shop/products/voucherRecords.ts';
import { isTopupProductId } from '../bookedCardBalances.ts';
import { monthsAfter } from '../vouchers/validity.ts';
import { codeForLog, rollGiftCardCode, rollPunchCardCode } from './cardCodes.ts';

/*
 * Gift and punch cards that are being paid, or were paid and are not yet in the guest's hands. They are on disk before
 * their sale is sent, so that no power cut between the payment and the paper costs a guest the card. Each is known by its
 * code, to the service too.
 */

/** What the service needs to make a gift card. */
export interface GiftCardRequest {
  /** Rappen. */
  value: number;
  expiresAt?: string | undefined;
  description: string;
  /** Of the sale; the key of its booking while that waits for a connection. */
  orderId?: string | undefined;
}

/** The code that the next request carries. */
export interface CardCode {
  code: string;
  /** The service may know it already. */
  sent: boolean;
}

/** One card; a line with several brings as many. */
export interface PendingGiftCard extends GiftCardRequest, CardCode {
  /** What the receipt is called, such as "#42". */
  bonRef: string;
  createdAt: string;
  /** Of the sale. Cards from before this was noted are paid. */
  bookingKey?: string;
  /** Where the sale is booked. */
  locationId?: string | undefined;
  /** Until the sale is booked. */
  isUnpaid?: true | undefined;
  /** What a punch card is for; `value` is its price. */
  punchCard?: Partial<PunchCardMeta> & { label: string };
}

export const GIFTCARD_PENDING_KEY = 'giftcard_issue_pending_v1';

const readCard = (value: unknown): PendingGiftCard | undefined =>
  isRecord(value) && typeof value.code === 'string' && value.code && (Number(value.value) > 0 || value.punchCard)
    ? ({ ...value, value: Number(value.value), sent: value.sent === true } as PendingGiftCard)
    : undefined;

/** Oldest first. */
export const soldCards = storedList(GIFTCARD_PENDING_KEY, readCard);

/** Codes of cards that this run is making, or telling staff about. What an earlier run has left is in nobody's hands. */
const inHand = new Set<string>();
export const takeInHand = (code: string): void => void inHand.add(code);

export const isPunchCard = (productId: string): boolean => productId.startsWith('punchcard-');
const isCardSale = ({ product }: CartLine): boolean => isVoucherSaleLine(product.id) && !isTopupProductId(product.id);

/** "#42", by which staff find the receipt; empty while the service has not numbered it. */
const bonRefOf = ({ referenceNumber, orderNumber }: OrderRecord): string =>
  referenceNumber ? `#${referenceNumber}` : orderNumber || '';

interface Sold extends CardCode {
  product: Pick<MenuProduct, 'id' | 'name' | 'basePriceCents' | 'giftCardMeta' | 'punchCardMeta'>;
  /** By the service's clock, which ends its validity. */
  soldAt: number;
  bookingKey: string;
  locationId: string | undefined;
}

function cardOf({ product, soldAt, code, sent, bookingKey, locationId }: Sold): PendingGiftCard {
  const { expiryMonths, description } = product.giftCardMeta ?? {};
  const { punchCardMeta } = product;
  const punchCard = { ...punchCardMeta, label: punchCardMeta?.label || product.name };
  return {
    value: product.basePriceCents,
    expiresAt: typeof expiryMonths === 'number' ? monthsAfter(soldAt, expiryMonths) : undefined,
    description: description ?? '',
    code,
    sent,
    bonRef: '',
    createdAt: new Date(soldAt).toISOString(),
    bookingKey,
    locationId,
    isUnpaid: true,
    ...(isPunchCard(product.id) && { punchCard }),
  };
}

const cardsOf = (bookingKey: string, lines: readonly CartLine[]): PendingGiftCard[] =>
  lines.flatMap(({ product, quantity }) =>
    Array.from({ length: quantity }, () => {
      const code = isPunchCard(product.id) ? rollPunchCardCode() : rollGiftCardCode();
      return cardOf({
        product,
        soldAt: serviceNow(),
        code,
        sent: false,
        bookingKey,
        locationId: currentLocationId(),
      });
    }),
  );

/** Notes the cards of a sale that is about to be booked. Without a disk the sale goes on all the same. */
export async function noteSoldCards(bookingKey: string, lines: readonly CartLine[]): Promise<void> {
  const cards = cardsOf(bookingKey, lines.filter(isCardSale));
  if (cards.length)
    await briefly(soldCards.change((all) => [...all.filter((card) => card.bookingKey !== bookingKey), ...cards]));
}

/** The sale was refused: nobody has paid for its cards. */
export async function forgetUnsoldCards(bookingKey: string): Promise<void> {
  if (soldCards.current().some((card) => card.bookingKey === bookingKey))
    await briefly(soldCards.change((all) => all.filter((card) => card.bookingKey !== bookingKey)));
}

/** The sale of the cards with these codes is booked. Answers the cards. */
export function notePaid(order: OrderRecord, codes: readonly string[]): PendingGiftCard[] {
  const bonRef = bonRefOf(order);
  const standard = `${useLanguageStore.getState().t('giftcard_sold_desc')} ${bonRef}`.trim();
  const isMeant = ({ code }: CardCode) => codes.includes(code);
  const paid = ({ isUnpaid: _, ...card }: PendingGiftCard): PendingGiftCard => ({
    ...card,
    description: card.description || standard,
    orderId: order.id || undefined,
    bonRef,
  });
  void soldCards.change((all) => all.map((card) => (card.isUnpaid && isMeant(card) ? paid(card) : card)));
  return soldCards.current().filter(isMeant);
}

/** The cards that these lines of a booked sale have brought. This run takes care of them. */
export function paidCardsOf(order: OrderRecord, sold: readonly CartLine[], bookingKey: string): PendingGiftCard[] {
  const arePunchCards = sold.some(({ product }) => isPunchCard(product.id));
  const noted = () =>
    soldCards.current().filter((card) => card.bookingKey === bookingKey && !!card.punchCard === arePunchCards);
  if (!noted().length) {
    const cards = cardsOf(bookingKey, sold);
    void soldCards.change((all) => [...all, ...cards]);
  }
  const codes = noted().map(({ code }) => code);
  for (const code of codes) takeInHand(code);
  return notePaid(order, codes);
}

/**
 * Writes the code that a card is to have. Only after a yes may the service hear of it: else the next run would take its own
 * code for somebody else's, and make another card.
 */
export function keepCardCode(before: string, { code, sent }: CardCode): Promise<boolean> {
  void soldCards.change((all) => all.map((card) => (card.code === before ? { ...card, code, sent } : card)));
  if (inHand.delete(before)) takeInHand(code);
  return traceOnDisk().then(
    () => true,
    () => false,
  );
}

/** All that are in nobody's hands, and were sold where the register works now: no other branch knows their sale. */
export function leftCards(): PendingGiftCard[] {
  const here = currentLocationId();
  return soldCards.current().filter(({ code, locationId = here }) => locationId === here && !inHand.has(code));
}

/** Gift cards that were paid and have no code yet. A list that cannot be read counts as empty. */
export async function readPendingGiftCards(): Promise<PendingGiftCard[]> {
  try {
    await soldCards.read();
    return leftCards().filter(({ isUnpaid, punchCard }) => !isUnpaid && !punchCard);
  } catch (error) {
    console.error('[Gutschein] vorgemerkte Codes nicht lesbar:', messageOf(error));
    return [];
  }
}

/** Leaves a gift card for later, at the end of the list, in place of `replaced`. Answers whether it is on disk. */
export async function rememberPendingGiftCard(card: PendingGiftCard, replaced = card.code): Promise<boolean> {
  const isOther = ({ code }: PendingGiftCard) => code !== card.code && code !== replaced;
  const isStored = await soldCards.change((all) => [...all.filter(isOther), card]);
  if (!isStored) console.error('[Gutschein] Code NICHT vorgemerkt:', { ...card, code: codeForLog(card.code) });
  inHand.delete(card.code);
  return isStored;
}

/** Guests have these cards, staff have read what became of them, or nobody has paid for them. */
export async function forgetPendingGiftCard(...codes: string[]): Promise<void> {
  const isStored = await soldCards.change((all) => all.filter(({ code }) => !codes.includes(code)));
  if (!isStored) console.error('[Gutschein] vorgemerkten Code nicht entfernt:', codes.map(codeForLog));
}

const OLDER_KEY = 'sold_cards_v1';

/** Takes over what an older version of the register has left in a list of its own. */
export async function takeOverOlderList(): Promise<void> {
  const stored = await storage.get(OLDER_KEY);
  if (stored === null) return;
  const isReadable = ({ code, bookingKey, product }: Partial<Sold>) => code && bookingKey && isRecord(product);
  const older = recordsOf(parsedJson(stored))
    .filter(isReadable)
    .map((card) => cardOf(card as unknown as Sold));
  const isKnown = (all: PendingGiftCard[], { code }: CardCode) => all.some((card) => card.code === code);
  void soldCards.change((all) => [...all, ...older.filter((card) => !isKnown(all, card))]);
  await writeWithChanges({ [OLDER_KEY]: null });
}
