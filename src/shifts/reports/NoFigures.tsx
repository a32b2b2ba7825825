import { useLanguageStore } from '../../i18n/languageStore.ts';
import style from './NoFigures.module.css';

/** In a card for which there is nothing in the period. */
export function NoFigures() {
  const t = useLanguageStore((state) => state.t);
  return <p className={style.hint}>{t('report_empty_hint')}</p>;
}
