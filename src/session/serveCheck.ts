import { now } from '../platform/clock.ts';
import { isRecord } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { useAuthStore } from './authStore.ts';
import { canServe, type ServedRecord } from './serveRules.ts';
import { isOwner } from './signedInUser.ts';

/*
 * Before money is taken, the service is asked once more who serves the ticket. The sale never waits long for that, and goes
 * on when nobody can say: what the service then refuses is told when it does.
 */

/** Who serves a ticket, as the service has just said. */
export interface ServeState {
  canServe: boolean;
  servedById: string | null;
  servedByName: string | null;
  servedByMe: boolean | null;
  tableNumber: string | null;
}

const CHECK_MS = 2500;
/** A service that binds no tables may learn to. */
const NO_EXPIRES_MS = 600_000;

let noted: { support: 'unknown' | 'yes' | 'no'; at: number } = { support: 'unknown', at: 0 };

/** Notes from a record of the service, or the first of a list, whether the service binds tables to staff at all. */
export function noteServeSupport(records: unknown): void {
  const record: unknown = Array.isArray(records) ? records[0] : records;
  if (isRecord(record)) noted = { support: typeof record.canServe === 'boolean' ? 'yes' : 'no', at: now() };
}

export const tableBindingSupport = (): 'unknown' | 'yes' | 'no' =>
  noted.support === 'no' && now() - noted.at > NO_EXPIRES_MS ? 'unknown' : noted.support;

/** Null when nobody can say. */
export async function fetchServeState(orderId: string | null | undefined): Promise<ServeState | null> {
  if (!orderId) return null;
  try {
    const { data } = await api.get(`/pos/orders/${encodeURIComponent(orderId)}`, {
      timeout: CHECK_MS,
      onlyChecks: true,
    });
    if (!isRecord(data)) return null;
    noteServeSupport(data);
    const { canServe, servedById, servedByName, servedByMe, tableNumber } = data as ServedRecord;
    if (typeof canServe !== 'boolean') return null;
    return {
      canServe,
      servedById: servedById ?? null,
      servedByName: servedByName ?? null,
      servedByMe: servedByMe ?? null,
      tableNumber: tableNumber ?? null,
    };
  } catch {
    return null;
  }
}

/** Owners serve every table, and without the service or its binding there is nobody to ask. */
function isWorthAsking(): boolean {
  const { user } = useAuthStore.getState();
  return !!user && !isOwner(user) && tableBindingSupport() !== 'no' && useOfflineQueueStore.getState().isOnline;
}

/** The ticket's serve state when somebody else serves it; null else. */
export async function findServeBlockOf(
  orderId: string | null | undefined,
  tableNumber: string | null | undefined,
): Promise<ServeState | null> {
  if (!orderId || !isWorthAsking()) return null;
  const state = await fetchServeState(orderId);
  return state && !state.canServe ? { ...state, tableNumber: state.tableNumber || tableNumber || null } : null;
}

/** An order that somebody else serves: as it stands when it says so itself, else as the service says now. */
export async function findServeBlock(
  order: (ServedRecord & { id?: string }) | null | undefined,
): Promise<ServedRecord | null> {
  if (!order) return null;
  if (typeof order.canServe === 'boolean') return canServe(order) ? null : order;
  return findServeBlockOf(order.id, order.tableNumber);
}
