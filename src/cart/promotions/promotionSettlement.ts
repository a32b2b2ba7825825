import type { Translate } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { after } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';

export interface PromotionSettlement {
  /** Whether the amount to pay depends on promotions. */
  needed: boolean;
  /** Whether the service is known to be out of reach. */
  knownOffline: () => boolean;
  /** Loads the promotions; true when the service gave a list. */
  reload: () => Promise<boolean>;
  /** Prices the cart with what is known now. */
  recompute: () => void;
  /** From now on nothing changes the prices. */
  freeze: () => void;
  /** Whether the screen that asked is still there. */
  stillOpen: () => boolean;
  /** What is to be paid now. */
  totalCents: () => number;
  beforeCents: number;
  timeoutMs: number;
  /** After this time the cashier is told what takes so long. */
  slowHintMs: number;
  t: Translate;
  toast: (text: string) => void;
  alert: (title: string, text: string) => void;
}

export interface SettledPromotions {
  /** "abandoned": the screen is gone, so no payment begins. */
  status: 'fresh' | 'failed' | 'skipped' | 'abandoned';
  beforeCents: number;
  afterCents: number;
}

/** True when the promotions were loaded in time; what comes later no longer counts. */
function reloadInTime({ reload, timeoutMs, slowHintMs, t, toast }: PromotionSettlement): Promise<boolean> {
  return new Promise((resolve) => {
    const stopHint = after(slowHintMs, () => toast(t('promotion_checking')));
    const stopTimeout = after(timeoutMs, () => end(false));
    const end = (isFresh: boolean) => {
      stopHint();
      stopTimeout();
      resolve(isFresh);
    };
    reload().then(
      (isFresh) => end(isFresh === true),
      () => end(false),
    );
  });
}

async function checkPromotions(settlement: PromotionSettlement): Promise<boolean> {
  try {
    const isFresh = !settlement.knownOffline() && (await reloadInTime(settlement));
    settlement.recompute();
    return isFresh;
  } catch (error) {
    console.warn('[Aktionen] Prüfung vor der Zahlung fehlgeschlagen:', messageOf(error));
    return false;
  }
}

function isStillOpen({ stillOpen }: PromotionSettlement): boolean {
  try {
    return stillOpen() !== false;
  } catch (error) {
    console.warn('[Aktionen] «Bildschirm noch da?» nicht lesbar:', messageOf(error));
    return true;
  }
}

/**
 * Brings the promotions of a cart up to date before it is paid, holds its prices from then on, and tells the cashier
 * when the amount has changed. Whatever fails, the payment goes on with what is known.
 */
export async function preparePromotionsForPayment(settlement: PromotionSettlement): Promise<SettledPromotions> {
  const { beforeCents, t, toast, alert } = settlement;
  const needed = settlement.needed === true;
  const isFresh = needed && (await checkPromotions(settlement));
  if (!isStillOpen(settlement)) return { status: 'abandoned', beforeCents, afterCents: beforeCents };

  settlement.freeze();
  const afterCents = settlement.totalCents();
  if (needed && !isFresh) toast(t('promotion_check_failed'));
  if (afterCents !== beforeCents)
    alert(
      t('promotions_title'),
      t('promotion_recheck_changed', { before: formatChf(beforeCents), after: formatChf(afterCents) }),
    );
  return { status: needed ? (isFresh ? 'fresh' : 'failed') : 'skipped', beforeCents, afterCents };
}
