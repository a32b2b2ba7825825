import { location } from '../location.ts';

export interface TaxRate {
  id: string;
  locationId: string;
  name: string;
  rate: number;
  isDefault: boolean;
  isActive: boolean;
}

const rate = (id: string, name: string, percent: number, isDefault = false): TaxRate => ({
  id,
  locationId: location.id,
  name,
  rate: percent,
  isDefault,
  isActive: true,
});

export const standardRate = rate('tax-standard', 'Normalsatz', 8.1, true);
export const reducedRate = rate('tax-reduced', 'Reduziert', 2.6);
export const taxRates = [standardRate, reducedRate];
