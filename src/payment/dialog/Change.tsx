import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import style from './Change.module.css';

/** What the guest gets back, to be read from across the counter. */
export function Change({ cents }: { cents: number }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.change}>
      <span>{t('change')} (CHF)</span>
      <strong>{formatChf(cents)}</strong>
    </div>
  );
}
