import { now } from '../../platform/clock.ts';
import type { TaxRate } from '../taxRates.ts';
import type { MenuProduct } from './catalogue.ts';

/** A product for something that the catalogue does not have. Each is sold on a line of its own. */
export const createCustomItem = (name: string, basePriceCents: number, taxRate: TaxRate | null): MenuProduct => ({
  id: `manual-${now()}`,
  locationId: '',
  name,
  basePriceCents,
  isActive: true,
  isDrink: false,
  sortOrder: 0,
  ...(taxRate && { taxRate }),
});
