import { isJewelryMode } from '../../shop/businessMode.ts';

/** What a business mode has no use for. */
export const MODE_UNAVAILABLE: Readonly<Record<string, readonly string[]>> = {
  food: ['Inventory', 'Repairs', 'Appointments'],
  service: ['Tables', 'KDS', 'Reservations', 'Loyalty'],
  retail: ['Tables', 'KDS', 'Reservations', 'Appointments', 'Loyalty'],
};

/** What only a jeweller has a use for. */
export const JEWELRY_ONLY: readonly string[] = ['Purchases'];

const unavailableKeys = (mode: string): readonly string[] => [
  ...(MODE_UNAVAILABLE[mode] ?? []),
  ...(isJewelryMode() ? [] : JEWELRY_ONLY),
];

/** Whether a business of this mode can use a screen at all. */
export const isNavKeyAvailable = (key: string, mode: string): boolean => !unavailableKeys(mode).includes(key);

/** What the sidebar must not show. The list counts only once somebody has changed it by hand. */
export const resolveEffectiveHidden = (hidden: readonly string[], touched: boolean, mode: string): string[] => [
  ...new Set([...unavailableKeys(mode), ...(touched ? hidden : [])]),
];

/** All keys, the chosen ones first. */
export function resolveNavOrder(saved: readonly string[], all: readonly string[]): string[] {
  const chosen = saved.filter((key) => all.includes(key));
  return [...new Set([...chosen, ...all])];
}
