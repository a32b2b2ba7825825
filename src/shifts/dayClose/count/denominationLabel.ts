/*
 * Writes a denomination with its currency, and on request with the word for note or coin.
 */
import type { Translate } from '../../../i18n/languageStore.ts';
import { CURRENCY } from '../../../money.ts';
import { CASH_NOTES } from '../../../terminals/recycler/recyclerInventory.ts';

/** "CHF 0.50", "CHF 200" */
export const denominationValue = (value: number): string => `${CURRENCY} ${value < 1 ? value.toFixed(2) : value}`;

/** "CHF 200 Note" */
export const denominationLabel = (t: Translate, value: number): string => {
  // The cast lets includes accept any number; a value that is not among the notes is called a
  // coin.
  const isNote = (CASH_NOTES as readonly number[]).includes(value);
  return `${denominationValue(value)} ${t(isNote ? 'dayclose_denom_note' : 'dayclose_denom_coin')}`;
};
