import { api } from '../service/api.ts';

/** How far a customer's stamp card is. */
export interface StampProgress {
  currentStamps: number;
  completedCards: number;
  stampsRequired: number;
}

interface Answer {
  stampCard?: { stampsRequired: number } | null;
  progress?: { currentStamps: number; completedCards: number } | null;
}

/** Null where the shop has no stamp card. Rejects when the service does not know the customer. */
export async function fetchStampProgress(email: string): Promise<StampProgress | null> {
  const { data } = await api.get<Answer | null>(`/pos/loyalty/progress?email=${encodeURIComponent(email)}`);
  if (!data?.stampCard) return null;
  const { currentStamps = 0, completedCards = 0 } = data.progress ?? {};
  return { currentStamps, completedCards, stampsRequired: data.stampCard.stampsRequired };
}
