/*
 * Draws the top of the cart panel: the field for the stamp e-mail, the key for the table, the item
 * count and, once a lookup has brought it, the stamp progress. The address is kept in the cart
 * store, so typing writes it there and the lookup takes it from there. Choosing a table is left to
 * the parent through onPickTable.
 */
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { useStampLookup } from '../actions/useStampLookup.ts';
import style from './CartHead.module.css';

interface Props {
  onPickTable: () => void;
}

/** Who buys, at which table, and how much is in the cart. */
export function CartHead({ onPickTable }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const stampEmail = useCartStore((state) => state.stampEmail);
  const picksTable = useCartStore((state) => state.fulfillmentType === 'DINE_IN') && isFood;
  const tableNumber = useCartStore((state) => state.tableNumber);
  // The getter is called inside the selector, so that the badge follows the number. Selecting only
  // the function would not redraw it when the count changes.
  const itemCount = useCartStore((state) => state.getItemCount());
  const { progress, lookupStamp } = useStampLookup();
  // Reads the address at the moment of the call, not the one of the last render. Both Enter and
  // leaving the field come here, so lookupStamp may get the same address twice, or an empty one.
  const lookUp = () => void lookupStamp(useCartStore.getState().stampEmail);
  return (
    <>
      <header className={style.head}>
        {(isFood || stampEmail) && (
          <div className={style.customer}>
            <TextInput
              value={stampEmail}
              onChange={useCartStore.getState().setStampEmail}
              placeholder={t('stamp_email_placeholder')}
              label={t('stamp_email_placeholder')}
              keyboard="email"
              enterKey="search"
              onEnter={lookUp}
              onBlur={lookUp}
            />
          </div>
        )}
        {picksTable && (
          <div className={style.table}>
            <Button onPress={onPickTable}>{tableNumber ? `${t('table')} ${tableNumber}` : t('select_table')}</Button>
          </div>
        )}
        <Badge text={itemCount} />
      </header>
      {progress && (
        <p className={style.stamps}>
          <span>
            {t('stamps')}: {progress.currentStamps}/{progress.stampsRequired}
          </span>
          {progress.completedCards > 0 && (
            <strong>
              {progress.completedCards}x {t('reward')}
            </strong>
          )}
        </p>
      )}
    </>
  );
}
