import { ClipboardList, RefreshCw, Search } from 'lucide-react';
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { StornoCustomerQuestion } from '../../tickets/voids/StornoCustomerForm.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { useSteadyCards } from '../steadyCards.ts';
import { DayFigures } from './DayFigures.tsx';
import { OrderCard } from './OrderCard.tsx';
import { OrderDetail } from './OrderDetail.tsx';
import style from './OrdersScreen.module.css';
import { countOpenOrders, mergeOrders, type OrdersFilter, visibleOrders } from './orderLists.ts';
import { createOrdersVisit } from './ordersVisit.ts';

const FILTERS: readonly OrdersFilter[] = ['active', 'completed', 'cancelled', 'all'];
const WIDE = '(width >= 1400px)';

function followWidth(react: () => void): () => void {
  const query = matchMedia(WIDE);
  query.addEventListener('change', react);
  return () => query.removeEventListener('change', react);
}

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/**
 * All orders of the shop, wherever they come from, and the figures of the day. Not everybody may see the revenue, so
 * whoever takes the register over begins a visit of his own.
 */
export function OrdersScreen(props: Props) {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} {...props} />;
}

function Visit({ onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [visit] = useState(createOrdersVisit);
  const { search, filter, selected, refreshing, isLoaded, stats, topProducts } = useStore(visit.store);
  const online = useOrdersStore(({ onlineOrders }) => onlineOrders);
  const qr = useOrdersStore(({ qrOrders }) => qrOrders);
  const pos = useOrdersStore(({ posOrders }) => posOrders);
  const orders = useMemo(() => mergeOrders(online, qr, pos), [online, qr, pos]);
  const shown = useMemo(() => visibleOrders(orders, filter, search), [orders, filter, search]);
  const openCount = useMemo(() => countOpenOrders(orders), [orders]);
  const columns = useSyncExternalStore(followWidth, () => (matchMedia(WIDE).matches ? 3 : 2));
  const isSteady = useSteadyCards(useMemo(() => shown.map(({ id }) => id), [shown]));
  useEffect(() => visit.open(), [visit]);

  const renderCard = (order: OrderRecord) => <OrderCard order={order} visit={visit} isSteady={isSteady} />;
  return (
    <div className={style.screen}>
      <ScreenHead
        title={t('orders_title')}
        tools={<IconButton icon={RefreshCw} label={t('refresh')} disabled={refreshing} onPress={visit.refresh} />}
      >
        <div className={style.search}>
          <TextInput
            value={search}
            onChange={visit.type}
            placeholder={t('orders_search')}
            label={t('orders_search')}
            icon={Search}
            enterKey="search"
          />
        </div>
        <Chips
          items={FILTERS.map((key) => ({ key, label: t(`filter_${key}`) }))}
          value={filter}
          onChange={visit.showFilter}
        />
      </ScreenHead>
      <div className={style.overview}>
        <div className={style.orders}>
          {!shown.length && !isLoaded && <Spinner large />}
          {!shown.length && isLoaded && (
            <EmptyState
              icon={ClipboardList}
              title={t(search.trim() ? 'search_none' : 'orders_none')}
              hint={t(search.trim() ? 'sales_search_none_hint' : 'orders_none_hint')}
            />
          )}
          {shown.length > 0 && (
            <VirtualGrid
              key={columns}
              items={shown}
              keyOf={({ id }) => id}
              render={renderCard}
              list={filter}
              columns={columns}
              gap={12}
              rowHeight={260}
            />
          )}
        </div>
        <DayFigures
          stats={stats}
          topProducts={topProducts}
          openCount={openCount}
          onOpenOrders={() => visit.showFilter('active')}
        />
      </div>
      {selected && <OrderDetail order={selected} visit={visit} toCheckout={() => onNavigate?.('POS')} />}
      <StornoCustomerQuestion />
    </div>
  );
}
