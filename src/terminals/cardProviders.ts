import { textOf } from '../platform/outsideData.ts';

/*
 * Whose card terminals the register can charge. A new one is named here; the compiler then names every place that has to
 * know it.
 */

const PROVIDERS = {
  SUMUP: { name: 'SumUp', inBooks: 'sumup', hasPaymentType: false },
  WORLDLINE: { name: 'Worldline', inBooks: 'worldline_tim', hasPaymentType: false },
  POSTFINANCE: { name: 'PostFinance', inBooks: 'postfinance', hasPaymentType: true },
  NEXI: { name: 'Nexi', inBooks: 'nexi', hasPaymentType: true },
} as const;

/** As the register's settings name them. */
export type CardProvider = keyof typeof PROVIDERS;
/** As payments in the books name them. */
export type TerminalProvider = (typeof PROVIDERS)[CardProvider]['inBooks'];

/** In the order in which they are offered. */
export const CARD_PROVIDERS = Object.keys(PROVIDERS) as CardProvider[];

/** As people call it. */
export const providerName = (provider: CardProvider): string => PROVIDERS[provider].name;
export const nameInBooks = (provider: CardProvider): TerminalProvider => PROVIDERS[provider].inBooks;

/** Whether the service has a payment type whose code is the provider's name. */
export const hasPaymentType = (provider: CardProvider): boolean => PROVIDERS[provider].hasPaymentType;

/** Whom a stored or served text means, however it spells the name; undefined for a stranger. */
export function providerOf(text: unknown): CardProvider | undefined {
  const word = textOf(text).toLowerCase();
  if (word.includes('sumup')) return 'SUMUP';
  return CARD_PROVIDERS.find((provider) => word === provider.toLowerCase() || word === nameInBooks(provider));
}
