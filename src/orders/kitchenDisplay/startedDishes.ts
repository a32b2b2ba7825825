import { isRecord } from '../../platform/outsideData.ts';
import { storedTable } from '../../platform/storedValues.ts';
import { aggregate, divided } from '../../service/orders/lineUnits.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { isYetToStart, type StartedDishes } from './kitchenColumns.ts';

/*
 * The service tells how far an order is, not which of its dishes were ordered since the kitchen has started it. So the display
 * keeps what was on the card at "Start".
 */

const started = storedTable('kds_started_v1', (units) =>
  isRecord(units) ? (units as StartedDishes[string]) : undefined,
);

/** The kitchen begins with all that the card shows. */
export function startDishes({ id, items }: OrderRecord): StartedDishes {
  void started.change((all) => ({ ...all, [id]: aggregate(items) }));
  return started.current();
}

/**
 * Goes with the service's list: what has left an order may be ordered anew, and what was started at another display counts as
 * started here.
 */
export async function followStarted(orders: readonly OrderRecord[]): Promise<StartedDishes> {
  const followed = (all: StartedDishes) =>
    Object.fromEntries(
      orders
        .filter((order) => !isYetToStart(order))
        .map(({ id, items }) => {
          const units = all[id];
          return [id, aggregate(units ? divided(units, items ?? [])[0] : items)];
        }),
    );
  const before = await started.read().catch(started.current);
  if (JSON.stringify(followed(before)) !== JSON.stringify(before)) void started.change(followed);
  return started.current();
}
