import { wholeCents } from '../../money.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';

/** A customer's stamp card. */
export interface LoyaltyProgress {
  requiredStamps: number;
  currentStamps: number;
  /** Cards that were filled before. */
  completedCards: number;
  /** As the owner has described the reward. */
  rewardText: string;
  /** Earned and not yet redeemed. */
  freeRewards: number;
}

/** Whether the location gives stamps. Rejects when nobody can say. */
export const fetchLoyaltyStatus = async (): Promise<boolean> =>
  fieldsOf((await api.get('/pos/loyalty/status')).data).active === true;

/** Rejects when there is no such card. */
export async function fetchLoyaltyProgress(customer: { email: string } | { userId: string }): Promise<LoyaltyProgress> {
  const { data } = await api.get(`/pos/loyalty/progress?${new URLSearchParams(customer)}`);
  const progress = fieldsOf(data);
  return {
    requiredStamps: wholeCents(progress.requiredStamps),
    currentStamps: wholeCents(progress.currentStamps),
    completedCards: wholeCents(progress.completedCards),
    rewardText: textOf(progress.rewardText),
    freeRewards: wholeCents(progress.freeRewards),
  };
}
