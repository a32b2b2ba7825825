import { amountOf } from '../../money.ts';
import { now, random } from '../../platform/clock.ts';
import { listIn, withIds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf, isNetworkFailure, isServerUnavailable, statusOf } from '../../service/apiFailure.ts';

/** A prepaid card as the service keeps it. */
export interface PunchCard {
  id: string;
  code: string;
  /** What the card is for. */
  label: string;
  customerName: string | null;
  totalUses: number;
  usedCount: number;
  remaining?: number;
  /** "CANCELLED" and "EXPIRED" cards can no longer be used. */
  status: string;
}

/** The units that are left. */
export const remainingOf = ({ remaining, totalUses, usedCount }: PunchCard): number =>
  typeof remaining === 'number' ? remaining : Math.max(0, amountOf(totalUses) - amountOf(usedCount));

/** The card with this code, or the key of the text that says why there is none. */
export async function findPunchCard(code: string): Promise<PunchCard | string> {
  try {
    const { data } = await api.get(`/pos/punch-cards?search=${encodeURIComponent(code)}`);
    return withIds<PunchCard>(listIn(data, 'punchCards', 'cards'))[0] ?? 'punch_card_not_found';
  } catch (error) {
    return statusOf(error) === 404 ? 'server_update_required' : 'punch_card_not_found';
  }
}

const SAME_VISIT_MS = 10 * 60_000;

/** Uses of which nobody has seen the outcome, by card. Sent again, the service counts them once. */
const unseen = new Map<string, { useId: string; at: number }>();

const newUseId = (): string =>
  `${now().toString(36)}-${Array.from({ length: 8 }, () => Math.floor(random() * 36).toString(36)).join('')}`;

function visitIdOf(cardId: string): string {
  const last = unseen.get(cardId);
  return last && now() - last.at < SAME_VISIT_MS ? last.useId : newUseId();
}

const ERROR_KEYS: Readonly<Record<string, string>> = {
  punch_card_expired: 'punch_card_expired',
  punch_card_used_up: 'punch_card_used_up',
};

/** The key of a text, or the service's own word where there is none. */
function stampError(error: unknown): string {
  const code = errorCodeOf(error) ?? '';
  if (Object.hasOwn(ERROR_KEYS, code)) return code;
  return statusOf(error) === 404 ? 'server_update_required' : code || 'error';
}

const mayHaveCounted = (error: unknown): boolean => isNetworkFailure(error) || isServerUnavailable(error);

/**
 * Takes one unit off a card. Answers the units left, or what went wrong. While nobody has seen how a press came out, the
 * next one for the card is the same visit.
 */
export async function stampPunchCard(card: PunchCard, isSeen: () => boolean): Promise<number | string> {
  const useId = visitIdOf(card.id);
  const use = () =>
    api.post<{ remaining?: number } | null>(`/pos/punch-cards/${encodeURIComponent(card.id)}/use`, { useId });
  const settle = (isSettled: boolean) => {
    if (isSettled) unseen.delete(card.id);
    else unseen.set(card.id, { useId, at: now() });
  };
  settle(false);
  try {
    const { data } = await use().catch((error) => {
      if (statusOf(error) === 409 && errorCodeOf(error) === 'concurrent_use_retry') return use();
      throw error;
    });
    settle(isSeen());
    return Math.max(0, typeof data?.remaining === 'number' ? data.remaining : remainingOf(card) - 1);
  } catch (error) {
    settle(!mayHaveCounted(error));
    return stampError(error);
  }
}
