import type { CartLine } from '../../cart/lines/cartLine.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { briefly } from '../../platform/surely.ts';
import { uuid } from '../../platform/uuid.ts';
import { currentLocationId } from '../../service/api.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { isVoucherSaleLine, type MenuProduct } from '../../shop/products/catalogue.ts';
import { isTopupProductId } from '../bookedCardBalances.ts';
import { rollGiftCardCode, rollPunchCardCode } from './cardCodes.ts';
import { type CardCode, pendingGiftCards } from './pendingGiftCardList.ts';

/*
 * Gift and punch cards that are being paid, or were paid and are not yet in the guest's hands. They are on disk before
 * their sale is sent, so that no power cut between the payment and the paper costs a guest the card.
 */

type SoldProduct = Pick<MenuProduct, 'id' | 'name' | 'basePriceCents' | 'giftCardMeta' | 'punchCardMeta'>;

/** One card; a line with several brings as many. */
export interface SoldCard extends CardCode {
  id: string;
  bookingKey: string;
  locationId: string | undefined;
  product: SoldProduct;
  /** By the service's clock, which ends its validity. */
  soldAt: number;
}

const readCard = (value: unknown): SoldCard | undefined =>
  isRecord(value) && value.id && value.code && value.bookingKey && isRecord(value.product)
    ? (value as unknown as SoldCard)
    : undefined;

export const soldCards = storedList('sold_cards_v1', readCard);

/** Cards that this run takes care of; what an earlier one has left is in nobody's hands. */
const inHand = new Set<string>();

/** Cards of which the disk knows nothing: no later run can make them a second time. */
const unnoted = new Set<string>();

export const isPunchCard = (productId: string): boolean => productId.startsWith('punchcard-');
const isCardSale = ({ product }: CartLine): boolean => isVoucherSaleLine(product.id) && !isTopupProductId(product.id);

const cardsOf = (bookingKey: string, lines: readonly CartLine[]): SoldCard[] =>
  lines.flatMap(({ product, quantity }) => {
    const { id, name, basePriceCents, giftCardMeta, punchCardMeta } = product;
    return Array.from({ length: quantity }, () => ({
      id: uuid(),
      bookingKey,
      locationId: currentLocationId(),
      product: { id, name, basePriceCents, giftCardMeta, punchCardMeta } as SoldProduct,
      soldAt: serviceNow(),
      code: isPunchCard(id) ? rollPunchCardCode() : rollGiftCardCode(),
      sent: false,
    }));
  });

/** Notes the cards of a sale that is about to be booked. Without a disk the sale goes on all the same. */
export async function noteSoldCards(bookingKey: string, lines: readonly CartLine[]): Promise<void> {
  const cards = cardsOf(bookingKey, lines.filter(isCardSale));
  if (!cards.length) return;
  for (const { id } of cards) inHand.add(id);
  const noting = soldCards.change((all) => [...all.filter((card) => card.bookingKey !== bookingKey), ...cards]);
  void noting.then((isNoted) => {
    if (!isNoted) for (const { id } of cards) unnoted.add(id);
  });
  await briefly(noting);
}

/** The cards of a booked sale that these lines have brought. */
export function soldCardsOf(bookingKey: string, lines: readonly CartLine[]): SoldCard[] {
  const ids = lines.map(({ product }) => product.id);
  const noted = soldCards.current().filter((card) => card.bookingKey === bookingKey && ids.includes(card.product.id));
  return noted.length ? noted : cardsOf(bookingKey, lines);
}

/** The sale was refused: nobody has paid for its cards. */
export async function forgetUnsoldCards(bookingKey: string): Promise<void> {
  if (soldCards.current().some((card) => card.bookingKey === bookingKey))
    await briefly(soldCards.change((all) => all.filter((card) => card.bookingKey !== bookingKey)));
}

/** The guest has these cards, or staff have read what became of them. */
export function forgetSoldCards(codes: readonly string[]): void {
  if (soldCards.current().some(({ code }) => codes.includes(code)))
    void soldCards.change((all) => all.filter(({ code }) => !codes.includes(code)));
}

/**
 * Writes the code that a card is to have wherever the card is noted. Only after a yes may the service hear of it: else the
 * next run would take its own code for somebody else's, and make another card.
 */
export async function keepCardCode(before: string, { code, sent }: CardCode): Promise<boolean> {
  const recode = <Card extends CardCode>(all: Card[]): Card[] =>
    all.map((card) => (card.code === before ? { ...card, code, sent } : card));
  const isUnnoted = idsOf([before]).some((id) => unnoted.has(id));
  const written = await Promise.all([soldCards.change(recode), pendingGiftCards.change(recode)]);
  return isUnnoted || written.every(Boolean);
}

const idsOf = (codes: readonly string[]) =>
  soldCards.current().flatMap(({ id, code }) => (codes.includes(code) ? id : []));

/** From now on this run sees to these cards, until a message about them is closed. */
export function takeInHand(codes: readonly string[]): void {
  for (const id of idsOf(codes)) inHand.add(id);
}

/** Another list has the card, or nobody: the next look at what was left finds out. */
export function letGo(code: string): void {
  for (const id of idsOf([code])) inHand.delete(id);
}

export const leftCards = (): SoldCard[] => soldCards.current().filter(({ id }) => !inHand.has(id));

/** Whether the card is on disk. */
export const isCardNoted = async (code: string): Promise<boolean> =>
  soldCards.current().some((card) => card.code === code) && (await soldCards.change((all) => all));
