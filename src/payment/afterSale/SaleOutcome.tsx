import clsx from 'clsx';
import { CircleCheck } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { FittedText } from '../../ui/FittedText.tsx';
import style from './SaleOutcome.module.css';

interface Props {
  /** To hand back to the guest. */
  changeCents: number | undefined;
  /** Something else needs the room. */
  small?: boolean;
}

/** Length of a line, in the size of the large figures. */
const ROOM = 251 / 92;

/** The change, to be read from across the counter; without any, thanks. */
export function SaleOutcome({ changeCents = 0, small = false }: Props) {
  const t = useLanguageStore((state) => state.t);
  if (changeCents <= 0)
    return (
      !small && (
        <p className={clsx(style.outcome, style.large)}>
          <CircleCheck />
          {t('receipt_thank_you')}
        </p>
      )
    );
  const amount = (changeCents / 100).toFixed(2);
  return (
    <p className={clsx(style.outcome, small ? style.small : style.large)}>
      <span>{t('change')} CHF</span>{' '}
      <b>
        {small ? amount : <FittedText text={amount} room={ROOM} weight={700} widest={100} oneLineFrom={undefined} />}
      </b>
    </p>
  );
}
