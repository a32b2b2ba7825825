/*
 * Draws the stock tab: the tools on top, and below them a spinner, an error with a retry, an empty
 * notice or the list. The data comes from the visit's stock store and list, and a press on a row
 * hands its item to the product or the label dialog of the same visit. The list appears in two
 * steps, a first screenful and then the rest, so that a large stock does not hold up the first
 * picture.
 */
import clsx from 'clsx';
import { Boxes, RefreshCw, Tag } from 'lucide-react';
import { type ReactNode, useDeferredValue } from 'react';
import { useStore } from 'zustand';
import { WhenLoaded } from '../../contacts/WhenLoaded.tsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { usePulling } from '../../ui/lists/usePulling.ts';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { fmtQty } from '../quantity.ts';
import { RecordsBody, Tools } from '../RecordsBody.tsx';
import type { InventoryVisit } from './inventoryVisit.ts';
import style from './StockTab.module.css';
import { isLow, type StockItem, stockKey } from './stockItem.ts';

/**
 * Given to the grid together with sameHeight, so the grid counts on it for each row. If the style
 * of a row changes its height, this number has to change too.
 */
const ROW_HEIGHT = 64;
/** More than fit on any screen. Thousands of others are there a moment later. */
const DRAWN_FIRST = 50;

export function StockTab({ visit }: { visit: InventoryVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { stock, returns, product, labels } = visit;
  // Not what is typed: with each letter all of the list would be looked through.
  const lowOnly = useStore(stock.store, (state) => state.lowOnly);
  // A refresh is told apart from other loading: the list stays in sight and only the button shows
  // that it is busy. Loading without a refresh puts the spinner in place of the list.
  const refreshing = useStore(stock.store, (state) => state.refreshing);
  const loading = useStore(stock.store, (state) => state.loading);
  const loaded = useStore(stock.list);
  // Shared by the button and by pulling the list down, so both show the same progress.
  const refresh = () => void stock.refresh();
  const pulling = usePulling(refresh);
  // WhenLoaded hands over items only once there are some to read, so an empty array here means
  // that nothing matched or nothing is in stock, not that loading failed.
  return (
    <RecordsBody
      tools={
        <Tools
          end={
            <>
              <Button kind="quiet" onPress={() => void returns.openHistory()}>
                {t('supplier_return_history')}
              </Button>
              <Button onPress={returns.openForm}>{t('supplier_return_button')}</Button>
              <IconButton icon={RefreshCw} label={t('refresh')} quiet busy={refreshing} onPress={refresh} />
            </>
          }
        >
          <Chips
            items={[{ key: 'low', label: t('inventory_low_stock') }]}
            value={lowOnly ? ['low'] : []}
            onChange={stock.toggleLowOnly}
          />
        </Tools>
      }
    >
      {loading && !refreshing ? (
        <Spinner large />
      ) : (
        <WhenLoaded loaded={loaded} icon={Boxes} onRetry={() => void stock.loadStock()}>
          {(items) =>
            items.length ? (
              <StockList list={stock.listed()} items={items} pulling={pulling}>
                {(item) => <StockRow item={item} onOpen={product.open} onLabels={labels.open} />}
              </StockList>
            ) : (
              <EmptyState icon={Boxes} title={t('inventory_no_items')} />
            )
          }
        </WhenLoaded>
      )}
    </RecordsBody>
  );
}

interface ListProps {
  /** Another one begins at its top. */
  list: string;
  items: readonly StockItem[];
  pulling: ReturnType<typeof usePulling>;
  /**
   * Draws one row. The grid calls it for the items that it shows, so it has to do without hooks of
   * its own; StockRow is the component that uses them.
   */
  children: (item: StockItem) => ReactNode;
}

/**
 * The deferred value is false in the first render and turns true in a later one of low priority.
 * Of 3000 items the grid thus gets 50 at first and all of them right after. From then on it stays
 * true, and new items arrive whole until the list is mounted again, as after a spinner.
 */
function StockList({ list, items, pulling, children }: ListProps) {
  const isDrawn = useDeferredValue(true, false);
  return (
    <div className={style.list}>
      <VirtualGrid
        list={list}
        items={isDrawn ? items : items.slice(0, DRAWN_FIRST)}
        keyOf={stockKey}
        rowHeight={ROW_HEIGHT}
        sameHeight
        pulling={pulling}
        render={children}
      />
    </div>
  );
}

interface RowProps {
  item: StockItem;
  /**
   * Gets the whole item, as onLabels does, so the same two functions serve all rows.
   */
  onOpen: (item: StockItem) => void;
  onLabels: (item: StockItem) => void;
}

/**
 * The label button stands beside the large button, not within it: HTML allows no button inside
 * another, and a press on it must not open the product as well.
 */
function StockRow({ item, onOpen, onLabels }: RowProps) {
  const t = useLanguageStore((state) => state.t);
  // The reserved amount is formatted together with its unit. The quantity is formatted without
  // one, as its unit follows in smaller type and is left out where the item has none.
  const { name, ean, quantity, unit, reservedQuantity } = item;
  return (
    <div className={style.row}>
      <button type="button" onClick={() => onOpen(item)}>
        <span className={style.about}>
          <b>{name}</b>
          {(ean || isLow(item)) && (
            <span>
              {ean}
              {isLow(item) && <Badge tone="warning" text={t('inventory_low_stock')} />}
            </span>
          )}
        </span>
        {reservedQuantity > 0 && (
          <span className={style.reserved}>
            {t('inventory_reserved')}: {fmtQty(reservedQuantity, unit)}
          </span>
        )}
        <strong className={clsx(isLow(item) && style.low)}>
          {fmtQty(quantity)}
          {unit && <small> {unit}</small>}
        </strong>
      </button>
      <IconButton icon={Tag} label={t('label_print')} quiet onPress={() => onLabels(item)} />
    </div>
  );
}
