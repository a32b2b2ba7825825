import { ChefHat, RefreshCw, WifiOff } from 'lucide-react';
import { useCallback, useEffect, useMemo, useReducer, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every } from '../../platform/clock.ts';
import { type OrderRecord, STATUS_ACTION_LABEL_KEYS } from '../../service/orders/orderRecord.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { Button } from '../../ui/Button.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { useSteadyCards } from '../steadyCards.ts';
import style from './KDSScreen.module.css';
import { KitchenCard } from './KitchenCard.tsx';
import {
  ageText,
  KITCHEN_COLUMNS,
  type KitchenColumn,
  nextInColumn,
  orderedSince,
  ordersIn,
} from './kitchenColumns.ts';
import { createKitchenVisit, type KitchenVisit } from './kitchenVisit.ts';
import { handleStatusChange } from './orderSteps.ts';
import { ReprintChoice } from './ReprintChoice.tsx';
import { askWhatToReprint, useReprintStore } from './reprint.ts';
import { Tally } from './Tally.tsx';

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/** What the kitchen has to do, to be read from two metres and tapped with wet hands. */
export function KDSScreen({ onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [visit] = useState(createKitchenVisit);
  const { orders, cutOffSince, refreshing, view, summary } = useStore(visit.store);
  useEffect(() => visit.open(), [visit]);
  const toCheckout = useCallback(() => onNavigate?.('POS'), [onNavigate]);
  return (
    <div className={style.screen}>
      <ScreenHead
        title={t('nav_kds')}
        tools={
          <Button main icon={RefreshCw} disabled={refreshing} label={t('refresh')} onPress={visit.refresh}>
            {refreshing ? '...' : t('refresh')}
          </Button>
        }
      >
        <div className={style.views}>
          <Segments
            items={[
              { key: 'orders', label: t('kds_view_orders') },
              { key: 'summary', label: t('kds_view_summary') },
            ]}
            value={view}
            onChange={visit.show}
          />
        </div>
      </ScreenHead>
      {cutOffSince !== null && <CutOff since={cutOffSince} />}
      {view === 'orders' ? (
        <div className={style.columns}>
          {KITCHEN_COLUMNS.map((column) => (
            <Column key={column.key} column={column} orders={orders} visit={visit} toCheckout={toCheckout} />
          ))}
        </div>
      ) : (
        <Tally summary={summary} />
      )}
      <ReprintChoice />
    </div>
  );
}

function CutOff({ since }: { since: number }) {
  const t = useLanguageStore((state) => state.t);
  const time = new Date(since).toLocaleTimeString('de-CH', { hour: '2-digit', minute: '2-digit' });
  return (
    <div className={style.cutOff}>
      <Notice tone="danger" icon={WifiOff} text={t('kds_cut_off', { time })} />
    </div>
  );
}

interface ColumnProps {
  column: KitchenColumn;
  orders: readonly OrderRecord[];
  visit: KitchenVisit;
  toCheckout: () => void;
}

function Column({ column, orders, visit, toCheckout }: ColumnProps) {
  const t = useLanguageStore((state) => state.t);
  const { started, expanded, isLoaded } = useStore(visit.store);
  const isReprinting = useReprintStore(({ reprinting }) => reprinting);
  useRedrawEachMinute();
  const listed = useMemo(() => ordersIn(column, orders, started), [column, orders, started]);
  const next = nextInColumn(listed);
  const isSteady = useSteadyCards(useMemo(() => listed.map(({ id }) => id), [listed]));
  const { key, titleKey } = column;

  const move = useCallback(
    async (order: OrderRecord) => {
      if (isSteady(order.id)) await handleStatusChange(order, column.next, visit, toCheckout);
    },
    [column, visit, toCheckout, isSteady],
  );
  const reprint = useCallback(
    (order: OrderRecord) => {
      if (isSteady(order.id)) askWhatToReprint(order);
    },
    [isSteady],
  );
  return (
    <section className={style.column} data-stage={key}>
      <h2>
        {t(titleKey)}
        <b>{isLoaded || listed.length ? listed.length : '—'}</b>
      </h2>
      <div className={style.cards}>
        {listed.map((order) => (
          <KitchenCard
            key={order.id}
            order={order}
            since={orderedSince(order, started)}
            age={ageText(order, serviceNow()) || t('just_now')}
            isOpen={expanded.has(order.id)}
            isNext={order === next}
            isCooked={key === 'ready'}
            isReprinting={isReprinting}
            stepLabel={t(STATUS_ACTION_LABEL_KEYS[column.next] ?? column.next)}
            onToggle={visit.toggle}
            onMove={move}
            onReprint={reprint}
          />
        ))}
        {!listed.length && (isLoaded ? <EmptyState icon={ChefHat} title={t('kds_no_orders')} /> : <Spinner large />)}
      </div>
    </section>
  );
}

/** A card must not say "now" for an hour because the kitchen is quiet. */
function useRedrawEachMinute(): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => every(60_000, redraw), []);
}
