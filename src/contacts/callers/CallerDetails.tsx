import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Money } from '../../ui/Money.tsx';
import style from './CallerPopup.module.css';
import { useCallerCard } from './callerCard.ts';
import type { CallerRecord } from './callerRecord.ts';

const SHOWN = 3;

/** "28.12."; nothing for what is no time. */
function dayOf(createdAt: string): string {
  const date = new Date(createdAt);
  return Number.isNaN(date.getTime()) ? '' : date.toLocaleDateString('de-CH', { day: '2-digit', month: '2-digit' });
}

/** What the shop knows of a caller. Some of it comes after the card has opened, and makes it longer. */
export function CallerDetails({ record }: { record: CallerRecord }) {
  const t = useLanguageStore((state) => state.t);
  const { history, suggestions, punchCards } = useCallerCard();
  const orders = (history.length ? history : record.recentOrders).slice(0, SHOWN);
  if (!orders.length && !punchCards.length && !suggestions.length) return null;
  return (
    <div className={style.more}>
      {orders.length > 0 && (
        <section>
          <h3>{t('caller_recent_orders')}</h3>
          <ul>
            {orders.map(({ id, orderNumber, createdAt, totalCents }) => (
              <li key={id}>
                <span>#{orderNumber}</span>
                <span>{dayOf(createdAt)}</span>
                <b>
                  <Money cents={totalCents} />
                </b>
              </li>
            ))}
          </ul>
        </section>
      )}
      {punchCards.length > 0 && (
        <section className={style.cards}>
          <h3>{t('caller_punch_cards')}</h3>
          <ul>
            {punchCards.map(({ id, label, remaining, totalUses }) => (
              <li key={id}>
                <span>{label}</span>
                <b>{t('punch_card_remaining', { x: remaining, n: totalUses || remaining })}</b>
              </li>
            ))}
          </ul>
        </section>
      )}
      {suggestions.length > 0 && (
        <p>
          <span>{t('caller_suggestions')}:</span> {suggestions.join(', ')}
        </p>
      )}
    </div>
  );
}
