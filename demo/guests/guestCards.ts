// What both kinds of guests' cards have in common: one carries money, the other an open bill, and no card does both.
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';

export const holderOf = ({ firstName, lastName }: { firstName: string; lastName: string }): string =>
  `${firstName} ${lastName}`;

const isOpenWith =
  (uid: string) =>
  ({ cardUid, closed }: { cardUid: string; closed?: true }): boolean =>
    !closed && cardUid === uid;

export const openAccountOf = (shop: Shop, uid: string) => shop.cardAccounts.find(isOpenWith(uid));
export const openTabOf = (shop: Shop, uid: string) => shop.cardTabs.find(isOpenWith(uid));

export interface NewCard {
  cardUid?: string;
  firstName?: string;
  lastName?: string;
}

/** Whose card it will be; refuses a number that no card has, and a guest without a name. */
export function readNewCard({ cardUid = '', firstName = '', lastName = '' }: NewCard = {}) {
  if (!/^[0-9A-F]{8,}$/.test(cardUid)) throw new Refusal(400, 'card_uid_invalid');
  if (!firstName.trim() || !lastName.trim()) throw new Refusal(400, 'name_required');
  return { cardUid, firstName: firstName.trim(), lastName: lastName.trim() };
}

/** Guests' money is given away only by those who may, with their own PIN. */
export function refuseWithoutPin({ pin, role, permissions }: StaffMember, typed: string | undefined): void {
  if (!/^\d{4,6}$/.test(typed ?? '')) throw new Refusal(400, 'pin_format');
  if (pin !== typed) throw new Refusal(403, 'invalid_pin');
  if (role !== 'RESTAURANT_OWNER' && !permissions['pos.tab_writeoff']) throw new Refusal(403, 'no_permission');
}
