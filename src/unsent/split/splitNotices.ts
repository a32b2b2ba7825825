import { useLanguageStore } from '../../i18n/languageStore.ts';
import { now } from '../../platform/clock.ts';
import { showAlert } from '../../platform/notices.ts';
import { tellUntilRead } from '../../platform/unreadNotices.ts';
import { api } from '../../service/api.ts';
import { splitOverpaidText, splitRefusedText } from '../../service/orders/split/splitReason.ts';
import type { SplitOutcome, SplitUpdateBody } from '../../service/orders/split/splitUpdate.ts';
import { forgetRefusedSplitSettles } from './pendingSettles.ts';

/** What staff have to hear of a split bill. */
export interface SplitNotice {
  title: string;
  text: string;
  /** The ticket whose refusals this tells: once it was read, nobody needs to hear of them again. */
  refusalOf?: string;
}

interface Refusal {
  orderId: string;
  orderLabel?: string;
  reason: string;
}

const warning = (titleKey: string): string => `⚠️ ${useLanguageStore.getState().t(titleKey)}`;

/** The part is paid, but its lines are still on the ticket. */
export const refusalNotice = ({ orderId, orderLabel, reason }: Refusal): SplitNotice => ({
  title: warning('split_not_reduced_title'),
  text: splitRefusedText(useLanguageStore.getState().t, orderLabel, reason),
  refusalOf: orderId,
});

/**
 * Tells of a part that cost more than its ticket still owed. The service says so only when it takes the part off: at once,
 * while its guest is before the cashier, or later.
 */
export async function tellOverpaidPart(
  { splitKey }: SplitUpdateBody,
  { overpaidCents }: SplitOutcome,
  orderLabel?: string,
  guestHere = false,
): Promise<void> {
  if (overpaidCents <= 0) return;
  const text = splitOverpaidText(useLanguageStore.getState().t, orderLabel, overpaidCents);
  await tellUntilRead(`overpaid part ${splitKey}`, warning('split_overpaid_title'), text, { guestHere });
}

export const warningNotice = (textKey: string): SplitNotice => ({
  title: warning('split_not_reduced_title'),
  text: useLanguageStore.getState().t(textKey),
});

/** Tells the service that its refusals for a ticket were read here. */
function acknowledge(orderId: string): void {
  api.post(`/pos/orders/${encodeURIComponent(orderId)}/split-refused/ack`, {}).catch(() => {});
}

/** Shows all notices as one alert; a refusal counts as read once that was closed. `keepsRefusals`: so does the service. */
export function showSplitNotices(notices: SplitNotice[], keepsRefusals: () => boolean): void {
  const [first] = notices;
  if (!first) return;
  const texts = notices.map(({ title, text }) => (title === first.title ? text : `${title}\n\n${text}`));
  const shownAt = new Date(now()).toISOString();
  const read = () => {
    for (const orderId of new Set(notices.flatMap(({ refusalOf }) => refusalOf ?? []))) {
      void forgetRefusedSplitSettles(orderId, shownAt);
      if (keepsRefusals()) acknowledge(orderId);
    }
  };
  showAlert(first.title, texts.join('\n\n— — —\n\n'), [{ label: 'OK', onPress: read }]);
}
