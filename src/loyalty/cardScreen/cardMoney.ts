import { formatChf } from '../../money.ts';

/** "CHF 12.50", "-CHF 2.50": what a guest owes. */
export const cardMoney = (cents: number): string => `${cents < 0 ? '-' : ''}${formatChf(Math.abs(cents))}`;

/** Of whoever changes a guest's money: four to six digits and nothing else. */
export const isPin = (typed: string): boolean => /^\d{4,6}$/.test(typed);
