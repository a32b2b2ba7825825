import { random } from '../../platform/clock.ts';

/** Without I, O, 0 and 1, which look alike on paper. */
const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

const roll = (prefix: string, length: number, chance: () => number): string =>
  `${prefix}-${Array.from({ length }, () => LETTERS[Math.floor(chance() * LETTERS.length)]).join('')}`;

/** A new code; the service refuses one that exists. */
export const rollGiftCardCode = (chance = random): string => roll('GS', 8, chance);
export const rollPunchCardCode = (chance = random): string => roll('PC', 6, chance);

/** Coupons, which nobody has paid for, have other codes. */
export const isGiftCardCode = (code: string): boolean => /^GS-/i.test(code);

/** Who reads a log must not be able to spend the card. */
export const codeForLog = (code: string): string => `…${code.slice(-4)}`;
