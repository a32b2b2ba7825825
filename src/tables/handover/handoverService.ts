import { amountOf } from '../../money.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { ApiFailure, errorCodeOf, isSilence, saidStatus, statusOf } from '../../service/apiFailure.ts';
import { inWords } from '../../service/openChoices.ts';
import { readOrders } from '../../service/orders/readOrder.ts';

/*
 * Open tables change hands: a colleague confirms with his PIN here, or takes them over with a code at a device of his own.
 * Nothing here waits for a connection or is tried again.
 */

/** An open order of whoever is signed in. */
export interface HandoverOrder {
  id: string;
  tableNumber?: string | null;
  ticketNumber?: string | null;
  totalCents?: number | null;
}

export interface MyOpenTables {
  count: number;
  orders: HandoverOrder[];
}

export interface HandoverCode {
  /** Digits only. */
  code: string;
  /** As the service writes it; empty when it does not say. */
  expiresAt: string;
  count: number;
  /** What the QR code holds. */
  qrPayload: string;
}

export interface HandoverResult {
  moved: number;
  toUserId?: string;
  toUserName: string;
  fromUserId?: string;
  fromUserName?: string;
  orders: unknown[];
}

const MINE = '/pos/tables/handover/mine';

/** How many there are; 0 for anything that is no such number. */
const toInt = (value: unknown): number => Math.floor(Math.max(0, amountOf(value)));

const listOf = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : []);

function myTablesOf(answer: unknown): MyOpenTables {
  const { orders: listed, count } = fieldsOf(answer);
  const orders: HandoverOrder[] = readOrders(listed);
  return { count: (count ?? null) === null ? orders.length : toInt(count), orders };
}

export const fetchMyOpenTables = async (): Promise<MyOpenTables> => myTablesOf((await api.get(MINE)).data);

/** The same where nobody waits for it: null when nobody can say. */
export async function fetchMyOpenTablesQuiet(timeout = 4000): Promise<MyOpenTables | null> {
  try {
    const { data } = await api.get(MINE, { timeout });
    return typeof data === 'object' && data ? myTablesOf(data) : null;
  } catch {
    return null;
  }
}

/** Without a list, all that the person serves changes hands, also what was opened since. */
const chosen = (orderIds: readonly string[] | undefined) => (orderIds?.length ? { orderIds } : {});

export async function createHandoverCode(orderIds?: readonly string[]): Promise<HandoverCode> {
  const { data, ...answer } = await api.post('/pos/tables/handover/code', chosen(orderIds));
  const { code: sent, expiresAt, count, qrPayload } = fieldsOf(data);
  const code = textOf(sent).replace(/\D/g, '');
  if (!code) {
    const error = 'handover_code_missing';
    throw new ApiFailure(error, { response: { ...answer, status: 500, data: { error } } });
  }
  return {
    code,
    expiresAt: textOf(expiresAt),
    count: toInt(count),
    qrPayload: textOf(qrPayload) || `velnora://handover/${code}`,
  };
}

function normalizeResult(answer: unknown): HandoverResult {
  const { orders: listed, moved, toUserId, toUserName, fromUserId, fromUserName } = fieldsOf(answer);
  const orders = listOf(listed);
  return {
    moved: toInt(moved) || orders.length,
    ...(toUserId ? { toUserId: textOf(toUserId) } : {}),
    toUserName: textOf(toUserName),
    ...(fromUserId ? { fromUserId: textOf(fromUserId) } : {}),
    ...(textOf(fromUserName) && { fromUserName: textOf(fromUserName) }),
    orders,
  };
}

/** The colleague confirms with his own PIN. */
export const handOverTables = async (
  toUserId: string,
  pin: string,
  orderIds?: readonly string[],
  headers: Record<string, string> = {},
): Promise<HandoverResult> =>
  normalizeResult(
    (await inWords(api.post('/pos/tables/handover', { toUserId, pin, ...chosen(orderIds) }, { headers }))).data,
  );

/** Takes over the tables of the colleague who shows this code. */
export const claimHandoverCode = async (code: string, headers: Record<string, string> = {}): Promise<HandoverResult> =>
  normalizeResult((await inWords(api.post('/pos/tables/handover/claim', { code }, { headers }))).data);

const ERROR_KEYS: Readonly<Record<string, string>> = {
  invalid_pin: 'handover_err_invalid_pin',
  nothing_to_hand_over: 'handover_err_nothing',
  to_user_not_found: 'handover_err_to_user_not_found',
  to_user_required: 'handover_err_to_user_required',
  same_user: 'handover_err_same_user',
  pin_required: 'handover_err_pin_required',
  code_required: 'handover_err_code_required',
  code_invalid: 'handover_err_code_invalid',
  code_expired: 'handover_err_code_expired',
  code_own: 'handover_err_code_own',
  register_locked: 'register_locked',
  pos_access_denied: 'login_no_access',
};

export const UNSUPPORTED = 'server_feature_unsupported';

/** The text that says why nothing changed hands. */
export function handoverErrorKey(error: unknown): string {
  const code = errorCodeOf(error) ?? '';
  if (Object.hasOwn(ERROR_KEYS, code)) return ERROR_KEYS[code] ?? '';
  if (saidStatus(error) === 429) return 'handover_err_rate_limited';
  if (statusOf(error) === 404) return UNSUPPORTED;
  return isSilence(error) ? 'handover_err_network' : 'handover_err_generic';
}
