import { amountOf, wholeCents } from '../../money.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf, statusOf } from '../../service/apiFailure.ts';

/** What a customer has collected in the service's app for guests. */
export interface PointsAccount {
  userId?: string | undefined;
  userNumber: string;
  name?: string | undefined;
  vPointsBalance: number;
  /** What the points are worth. */
  maxRedeemCents: number;
}

/** The customer number that was typed, or scanned as a link. */
export const userNumberIn = (text: string): string => /friend\/(\d+)/.exec(text)?.[1] ?? text.replace(/\D/g, '');

export async function findPointsAccount(userNumber: string): Promise<PointsAccount> {
  const { data } = await api.get('/pos/vpoints/balance', { params: { userNumber } });
  const { userId, name, vPointsBalance, maxRedeemCents } = fieldsOf(data);
  return {
    userId: filledText(userId) ?? undefined,
    userNumber,
    name: filledText(name) ?? undefined,
    vPointsBalance: amountOf(vPointsBalance),
    maxRedeemCents: Math.max(0, wholeCents(maxRedeemCents)),
  };
}

/** The key of the text for a failed lookup. An older service does not know the path and answers without a code. */
export function pointsErrorKey(error: unknown): string {
  if (errorCodeOf(error) === 'user_not_found') return 'vpoints_user_not_found';
  if (statusOf(error) !== 404) return 'vpoints_load_failed';
  return errorCodeOf(error) ? 'vpoints_user_not_found' : 'vpoints_unavailable';
}
