import { knownName } from '../i18n/knownName.ts';
import { type FieldKinds, withIds, withKinds } from '../platform/outsideData.ts';
import { CARD_PROVIDERS, hasPaymentType } from '../terminals/cardProviders.ts';

/** A way of paying that the location offers. */
export interface PaymentType {
  id: string;
  name: string;
  /** Names a type with a meaning of its own, such as "ONLINE_DEPOSIT". */
  code?: string | null;
  /** The only kind that works without a connection. */
  isCash: boolean;
  isDigital: boolean;
  isActive: boolean;
}

const KINDS: FieldKinds<PaymentType> = { id: 'string', name: 'string', code: 'string' };

/** The active types of an answer or a stored list. */
export function readPaymentTypes(list: unknown): PaymentType[] {
  return withIds<PaymentType>(list)
    .filter(({ name, isActive }) => typeof name === 'string' && isActive !== false)
    .map((type) => withKinds(type, KINDS));
}

export const CUSTOMER_CARD_CODE = 'CUSTOMER_CARD';

/** Pays from the balance of the guest's card. */
export const isCustomerCardPaymentType = (type: PaymentType | null | undefined): boolean =>
  type?.code?.toUpperCase() === CUSTOMER_CARD_CODE;

export const ONLINE_DEPOSIT_CODE = 'ONLINE_DEPOSIT';

/** Paid before, for a reservation: nobody can pay with it at the register. */
export const isOnlineDepositType = (type: PaymentType | null): boolean =>
  type?.code?.toUpperCase() === ONLINE_DEPOSIT_CODE;

/** A terminal that is not connected to the register: somebody charges there and confirms here. */
export const isExternalTerminalType = (type: PaymentType | null): boolean =>
  !!type && (type.code === 'EXT_TERMINAL' || type.name.toLowerCase().includes('extern'));

/** Named after a card provider, whose payments start from the card key: it needs no button of its own. */
export const isProviderType = ({ code }: PaymentType): boolean =>
  CARD_PROVIDERS.some((provider) => provider === code && hasPaymentType(provider));

/**
 * What staff read. The service knows one name for each, so the two that every shop has are in the language of the screen:
 * its cash, unless there are several kinds, and its card.
 */
export function paymentTypeName(type: PaymentType, types: readonly PaymentType[], t: (key: string) => string): string {
  const isTheCash = type.isCash && types.every((other) => other.id === type.id || !other.isCash);
  if (isTheCash) return t('cash');
  return type.code?.toUpperCase() === 'CARD' && !isExternalTerminalType(type) ? t('pay_card') : type.name;
}

/** The ways to pay for which the register has words of its own. */
const KNOWN_WAYS = ['cash', 'pay_card', 'ccb_pay_title'];

/** The same of money that was taken: reports and sales bring the name alone, in the language in which it was written down. */
export const paidWithName = (name: string, t: (key: string) => string): string => knownName(name, KNOWN_WAYS, t);

/** What is selected by itself. */
export const firstCashType = (types: PaymentType[]): PaymentType | null => types.find(({ isCash }) => isCash) ?? null;
