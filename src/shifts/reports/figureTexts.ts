import { CURRENCY, formatFrancs } from '../../money.ts';

/** "1'234.50", "-1'234". */
const grouped = (digits: string): string => digits.replace(/\d(?=(\d{3})+(?!\d))/g, "$&'");

/** "CHF 1'234.50": large sums are read more easily so than with the register's usual `formatChf`. */
export const formatCHF = (cents: number): string => `${CURRENCY} ${grouped(formatFrancs(cents))}`;

/** "1'234". */
export const formatCount = (count: number): string => grouped(String(Math.round(count) + 0));

/** "12.5%". */
export const formatPercent = (percent: number): string => `${percent.toFixed(1)}%`;
