/*
 * Shows the warehouse under two tabs, stock and movements, with the dialogs that both can need.
 * One visit object holds the state for as long as the screen is mounted, and the parts subscribe
 * to its stores and call its methods. A change of tab goes through the visit's store, and the
 * effect that follows it loads what the new tab shows. Where the location has no warehouse, a
 * notice takes the place of the tab's content, its search and its print button.
 */
import { Boxes, Printer, Search } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { Tabs } from '../../ui/Tabs.tsx';
import { LabelDialog } from '../labels/LabelDialog.tsx';
import { MovementsTab } from '../movements/MovementsTab.tsx';
import type { MovementsVisit } from '../movements/movementsVisit.ts';
import { ProductDialog } from '../movements/ProductDialog.tsx';
import { ReturnHistory } from '../supplierReturns/ReturnHistory.tsx';
import { SupplierReturnModal } from '../supplierReturns/SupplierReturnModal.tsx';
import style from './InventoryScreen.module.css';
import { createInventoryVisit } from './inventoryVisit.ts';
import { StockTab } from './StockTab.tsx';
import type { StockVisit } from './stockVisit.ts';

/** What lies in the warehouse, and all that came in and went out. */
export function InventoryScreen() {
  const t = useLanguageStore((state) => state.t);
  // The function itself is passed, not its result, so React makes the visit for the first render
  // and keeps it. Calling it here would build a new visit at each render and throw it away.
  const [visit] = useState(createInventoryVisit);
  const tab = useStore(visit.store, (state) => state.tab);
  const noWarehouse = useStore(visit.warehouse, (state) => state.noWarehouse);
  const form = useStore(visit.returns.store, (state) => state.form);
  // Runs at mounting and after each change of tab. The arrow passes on what loadTab returns, so a
  // function from there would serve React as clean-up before the next tab loads.
  useEffect(() => visit.loadTab(tab), [visit, tab]);
  // Returns leave without calling it: it runs when the screen goes away, since visit stays the
  // same until then. React calls it bare, so it must not depend on "this".
  useEffect(() => visit.stock.leave, [visit]);
  // The dialogs stand outside the choice of tab, so a change of tab does not unmount them. The
  // return form is visible while form is not null, and its value goes along to onReturnBooked.
  return (
    <div className={style.screen}>
      <ScreenHead
        title={t('inventory_title')}
        search={!noWarehouse && tab === 'stock' ? <StockSearch visit={visit.stock} /> : null}
        tools={!noWarehouse && tab === 'movements' && <PrintMovements visit={visit.movements} />}
      >
        <Tabs
          items={[
            { key: 'stock', label: t('inventory_tab_stock') },
            { key: 'movements', label: t('inventory_tab_movements') },
          ]}
          value={tab}
          onChange={visit.showTab}
        />
      </ScreenHead>
      {noWarehouse ? (
        <EmptyState icon={Boxes} title={t('inventory_title')} hint={t('inventory_no_wms')} />
      ) : tab === 'stock' ? (
        <StockTab visit={visit} />
      ) : (
        <MovementsTab visit={visit.movements} />
      )}
      <ProductDialog visit={visit.product} />
      <LabelDialog visit={visit.labels} />
      <ReturnHistory visit={visit.returns} />
      <SupplierReturnModal
        visible={form !== null}
        onClose={visit.returns.closeForm}
        onBooked={visit.returns.onReturnBooked(form)}
        onFailed={visit.returns.onStockChanged}
      />
    </div>
  );
}

/**
 * Subscribes to the typed text by itself, so a letter redraws this field and not the whole screen
 * with its list. Enter loads the stock again.
 */
function StockSearch({ visit }: { visit: StockVisit }) {
  const t = useLanguageStore((state) => state.t);
  const search = useStore(visit.store, (state) => state.search);
  return (
    <TextInput
      value={search}
      onChange={visit.onSearchChange}
      placeholder={t('inventory_search')}
      label={t('inventory_search')}
      keyboard="search"
      enterKey="search"
      icon={Search}
      codes
      awaitsKeys
      onEnter={() => void visit.loadStock()}
    />
  );
}

/**
 * Cannot be pressed while movements are loading or when there are none in hand. Items are null
 * after a failed load, so no sheet goes out for days that nobody could read.
 */
function PrintMovements({ visit }: { visit: MovementsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { loading, printing } = useStore(visit.store);
  const { items } = useStore(visit.list);
  return (
    <IconButton
      icon={Printer}
      label={t('receipt_print')}
      busy={printing}
      disabled={loading || !items}
      onPress={() => void visit.printMovements()}
    />
  );
}
