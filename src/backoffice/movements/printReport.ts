/*
 * Puts together what a movement report needs besides the movements, namely language, user and
 * restaurant, and hands it to the slip printer. Both visits print through here.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { printSlip, slipPrinter } from '../slips/printSlip.ts';
import { type DayRange, type RangeKey, refuseDays } from './dayRange.ts';
import { type MovementTotals, reasonLabel, type StockMovement } from './movement.ts';
import { buildStockMovementReport } from './movementReport.ts';

interface Shown {
  key: RangeKey;
  /** The days that the list was asked for; null while none are chosen. */
  days: DayRange | null;
  filterLabel: string;
  movements: readonly StockMovement[];
  totals: MovementTotals;
}

/** Prints movements as the screen lists them, in its language. */
export async function printMovementReport({ key, days, movements, ...shown }: Shown): Promise<void> {
  // Without a printer it ends here, before the days are looked at.
  const printer = slipPrinter();
  if (!printer) return;
  if (!days) return refuseDays();
  const { t } = useLanguageStore.getState();
  const { user } = useAuthStore.getState();
  const { from, to } = days;
  // Passed on as a function, so printSlip decides when the report is built; language and user are
  // read beforehand and stay the same for it.
  const report = () =>
    buildStockMovementReport({
      ...shown,
      restaurantName: user?.restaurant?.name ?? '',
      rangeLabel: key === 'custom' ? `${from} - ${to}` : `${t(`range_${key}`)} (${from} - ${to})`,
      movements: movements.map((movement) => ({ ...movement, reasonLabel: reasonLabel(movement.reason, t) })),
      printedBy: user?.name ?? '',
      t,
    });
  await printSlip(report, printer);
}
