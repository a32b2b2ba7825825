import { formatFrancs, wholeCents } from '../../money.ts';
import { isRecord, textOf } from '../../platform/outsideData.ts';

/** "2× Bier (CHF 9.00)", a line each. */
export const itemList = (items: unknown): string =>
  (Array.isArray(items) ? items : [])
    .filter(isRecord)
    .map(({ quantity, productName, lineGrossCents }) => {
      const price = lineGrossCents == null ? '' : ` (CHF ${formatFrancs(wholeCents(lineGrossCents))})`;
      return `${wholeCents(quantity) || 1}× ${textOf(productName) || '?'}${price}`;
    })
    .join('\n');
