import { api } from '../../service/api.ts';
import type { CashRecyclerClient } from '../../terminals/recycler/cashRecyclerClient.ts';
import { buildInventorySnapshot } from '../../terminals/recycler/recyclerInventory.ts';

/* What the service hears of the machine. Nobody waits for it, and nothing hangs on it. */

export function postCrProgress(
  status: 'collecting' | 'done' | 'cancelled',
  paidCents: number,
  totalCents: number,
  orderRef: string,
): void {
  const remainingCents = Math.max(0, totalCents - paidCents);
  api.post('/pos/cashrecycler/progress', { status, totalCents, paidCents, remainingCents, orderRef }).catch(() => {});
}

export async function reportInventory(machine: CashRecyclerClient): Promise<void> {
  try {
    await api.post('/pos/cashrecycler/inventory', buildInventorySnapshot(await machine.inventory()));
  } catch {
    // The next report tells it as well.
  }
}
