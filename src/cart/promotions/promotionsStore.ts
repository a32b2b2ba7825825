import { create } from 'zustand';
import { messageOf } from '../../platform/errorMessage.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { type Promotion, sanitizePromotionList } from './promotion.ts';
import { promotionClock } from './promotionClock.ts';

interface PromotionsState {
  /** The active promotions, in the service's order. */
  promotions: Promotion[];
  /** Whether a load has ended since the start or the last reset. */
  loaded: boolean;
  /** When the service last gave a list; 0 = never. */
  loadedAt: number;
  /**
   * Asks the service for the active promotions: true when it gave a list, false when the list held so far stays. While a
   * load runs, further calls get its outcome.
   */
  load: (options?: { timeoutMs?: number }) => Promise<boolean>;
  /** Forgets the list. A load that runs still writes its outcome. */
  reset: () => void;
}

const nothingLoaded = { promotions: [], loaded: false, loadedAt: 0 };

/** The service's list; null when there is none to rely on. */
async function fetchPromotions(timeoutMs?: number): Promise<Promotion[] | null> {
  try {
    const { data } = await api.get('/pos/promotions/active', {
      timeout: timeoutMs,
      // Before a payment.
      onlyChecks: timeoutMs !== undefined,
    });
    return sanitizePromotionList(data);
  } catch (error) {
    // A service without promotions.
    if (statusOf(error) === 404) return [];
    console.warn('[Aktionen] Abruf fehlgeschlagen — zuletzt geladene Liste bleibt:', messageOf(error));
    return null;
  }
}

export const usePromotionsStore = create<PromotionsState>((set) => {
  let running: Promise<boolean> | null = null;

  async function load(timeoutMs?: number): Promise<boolean> {
    const promotions = await fetchPromotions(timeoutMs);
    running = null;
    set(promotions ? { promotions, loaded: true, loadedAt: promotionClock.now() } : { loaded: true });
    return promotions !== null;
  }

  return {
    ...nothingLoaded,
    load: ({ timeoutMs } = {}) => {
      running ??= load(timeoutMs);
      return running;
    },
    reset: () => set(nothingLoaded),
  };
});
