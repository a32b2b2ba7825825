import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after } from '../../platform/clock.ts';
import { showToast } from '../../platform/notices.ts';
import type { BusinessCustomer } from '../businessCustomer.ts';
import type { PromotionEvent } from '../promotions/promotionEvents.ts';
import { promotionEventText } from '../promotions/promotionTexts.ts';
import { reportBusinessDiscountApplied } from './businessDiscount.ts';
import type { PromotionMemory } from './repricing.ts';

/** Says what changed, each text once. */
export function reportPromotionEvents(events: readonly PromotionEvent[]): void {
  const { t } = useLanguageStore.getState();
  const shown = new Set<string>();
  for (const event of events) {
    const text = promotionEventText(event, t);
    if (shown.has(text)) continue;
    shown.add(text);
    console.info('[Aktionen]', event.kind, event.promotion.id, event.kind === 'lost' ? event.reason : '');
    showToast(text, { long: true, subject: event.promotion.id });
  }
}

/**
 * Collects what the cashier should hear of promotions until the current task has ended: one tap may change the cart
 * more than once, and only what holds in the end is news.
 */
export function collectPromotionNews(memory: PromotionMemory) {
  let events: PromotionEvent[] = [];
  let released: BusinessCustomer | null = null;
  let waiting = false;

  const applies = (id: string): boolean => !!memory.regular?.applied.has(id) || !!memory.freeItems?.applied.has(id);
  /** Lost for good, or gained without having been lost just before. */
  const isNews = ({ kind, promotion: { id } }: PromotionEvent): boolean =>
    kind === 'lost'
      ? !applies(id)
      : applies(id) && !events.some((event) => event.kind === 'lost' && event.promotion.id === id);

  const tell = () => {
    waiting = false;
    const news = events.filter(isNews);
    const customer = released;
    events = [];
    released = null;
    reportPromotionEvents(news);
    if (customer) reportBusinessDiscountApplied(customer);
  };

  return (found: readonly PromotionEvent[], releasedCustomer: BusinessCustomer | null): void => {
    // No line takes part any more: what was lost concerned a sale that is over.
    if (!memory.regular) events = [];
    if (!found.length && !releasedCustomer) return;
    events.push(...found);
    released = releasedCustomer ?? released;
    if (!waiting) after(0, tell);
    waiting = true;
  };
}
