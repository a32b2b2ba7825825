import clsx from 'clsx';
import { CircleCheck } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import style from './SaleOutcome.module.css';

interface Props {
  /** To hand back to the guest. */
  changeCents: number | undefined;
  /** Something else needs the room. */
  small?: boolean;
}

/** The change, from the moment in which the drawer opens until the sale is over; without any, thanks. */
export function SaleOutcome({ changeCents = 0, small = false }: Props) {
  const t = useLanguageStore((state) => state.t);
  if (changeCents <= 0) return !small && <EmptyState icon={CircleCheck} title={t('receipt_thank_you')} />;
  return (
    <p className={clsx(style.change, !small && style.alone)}>
      {t('change')} <b>{formatChf(changeCents)}</b>
    </p>
  );
}
