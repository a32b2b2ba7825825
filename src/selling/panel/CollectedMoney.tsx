import { useCartStore } from '../../cart/cartStore.ts';
import { collectedMoneyCents } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import style from './CollectedMoney.module.css';

/** Money that was taken in for this sale already. After a restart it may wait here for its goods. */
export function CollectedMoney() {
  const t = useLanguageStore((state) => state.t);
  const cents = useCartStore(collectedMoneyCents);
  return cents > 0 && <p className={style.collected}>{t('split_interrupted_sum', { amount: formatFrancs(cents) })}</p>;
}
