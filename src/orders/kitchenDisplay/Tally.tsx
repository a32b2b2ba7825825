import { ChefHat } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import type { KitchenSummary } from './kitchenSummary.ts';
import style from './Tally.module.css';

/** All open dishes together, for whoever cooks the same one for several tables. */
export function Tally({ summary }: { summary: KitchenSummary | null | undefined }) {
  const t = useLanguageStore((state) => state.t);
  if (summary === undefined) return <Spinner large />;
  if (!summary?.rows.length) return <EmptyState icon={ChefHat} title={t('kds_summary_empty')} />;
  const { orderCount, totalQuantity, heldQuantity, rows } = summary;
  const counts = [
    `${orderCount} ${t('kds_view_orders', { count: orderCount })}`,
    `${totalQuantity}×`,
    ...(heldQuantity > 0 ? [`${heldQuantity}× ${t('kds_summary_held')}`] : []),
  ];
  return (
    <div className={style.tally}>
      <p>{counts.join(' · ')}</p>
      <ul>
        {rows.map(({ productName, variant, total, details }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and are only shown
          <li key={at}>
            <b>{`${total}×`}</b>
            <div>
              <strong>{variant ? `${productName} – ${variant}` : productName}</strong>
              {details.map(({ quantity, text }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two guests may want the same
                <small key={index}>{`${t('kds_summary_of_which')} ${quantity}× ${text}`}</small>
              ))}
            </div>
          </li>
        ))}
      </ul>
    </div>
  );
}
