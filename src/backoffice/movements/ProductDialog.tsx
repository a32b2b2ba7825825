/*
 * Shows one product in a dialog, with its stock by branch on one side and its movements on the
 * other. All three components read the same visit store, and the visit does the loading, closing
 * and printing. The two sides load independently, so each has its own spinner and one can be ready
 * before the other.
 */
import { Printer } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { fmtQty } from '../quantity.ts';
import type { StockItem } from '../stock/stockItem.ts';
import { renderMovementCard } from './MovementCard.tsx';
import style from './ProductDialog.module.css';
import type { ProductVisit } from './productVisit.ts';
import { RangeChips } from './RangeChips.tsx';

/** How much of a product each branch has, and how its stock came about. */
export function ProductDialog({ visit }: { visit: ProductVisit }) {
  const t = useLanguageStore((state) => state.t);
  // Only the shown product is selected here, so progress of the loads redraws the two sides but
  // not the dialog's frame. Closing the visit sets it to null, which takes the dialog away.
  const shown = useStore(visit.store, (state) => state.shown);
  if (!shown) return null;
  return (
    <Dialog
      title={t('stock_cross_location_title')}
      subtitle={<span className={style.name}>{shown.name}</span>}
      size="payment"
      reads
      onClose={visit.close}
    >
      <div className={style.sides}>
        <Locations visit={visit} item={shown} />
        <ProductMovements visit={visit} />
      </div>
    </Dialog>
  );
}

function Locations({ visit, item: { unit } }: { visit: ProductVisit; item: StockItem }) {
  const t = useLanguageStore((state) => state.t);
  const { locations, locationsLoading, locationsError } = useStore(visit.store);
  if (locationsLoading) return <Spinner large />;
  // The error is already the key of a text, so it goes straight to t; without an error, an empty
  // list gets a text of its own.
  if (locationsError || !locations.length)
    return <p className={style.none}>{t(locationsError ?? 'stock_cross_location_empty')}</p>;
  return (
    <ul className={style.locations}>
      {locations.map(({ locationId, locationName, quantity }) => (
        <li key={locationId}>
          {locationName || '-'}
          <b>{fmtQty(quantity, unit)}</b>
        </li>
      ))}
    </ul>
  );
}

function ProductMovements({ visit }: { visit: ProductVisit }) {
  const t = useLanguageStore((state) => state.t);
  // Printing waits until the movements are loaded, because the visit prints the list that its
  // store holds at that moment.
  const { range, movements, movementsLoading, printing } = useStore(visit.store);
  return (
    <section className={style.movements}>
      <header>
        <h3>{t('inventory_product_movements')}</h3>
        <Button
          icon={Printer}
          busy={printing}
          disabled={movementsLoading}
          onPress={() => void visit.printProductHistory()}
        >
          {t('inventory_print_product_history')}
        </Button>
      </header>
      <RangeChips range={range} onChange={visit.changeRange} onConfirm={visit.confirmRange} />
      {movementsLoading ? (
        <Spinner large />
      ) : movements.length ? (
        <ul>{movements.map(renderMovementCard)}</ul>
      ) : (
        <p className={style.none}>{t('inventory_no_movements')}</p>
      )}
    </section>
  );
}
