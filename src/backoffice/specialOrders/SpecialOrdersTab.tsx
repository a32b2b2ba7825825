/*
 * Lists the special orders of a visit and opens a dialog over the list for the one that is shown,
 * or for a new one. Which order is shown stands in the visit's store: a row calls `visit.choose`,
 * and the dialog follows from `shown`. Whether the intake is open is known to this tab alone.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { JobRow } from '../jobs/JobRow.tsx';
import { JobsTab } from '../jobs/JobsTab.tsx';
import { SpecialOrderBadge } from './SpecialOrderBadge.tsx';
import { SpecialOrderDialog } from './SpecialOrderDialog.tsx';
import { SpecialOrderIntakeDialog } from './SpecialOrderIntakeDialog.tsx';
import { SPECIAL_ORDER_FILTERS } from './specialOrder.ts';
import type { SpecialOrdersVisit } from './specialOrdersVisit.ts';

interface Props {
  visit: SpecialOrdersVisit;
  /** To the other section. */
  tabs: ReactNode;
  /** Between the head and the list. */
  banner: ReactNode;
  /** Something else is the next step now. */
  adds?: 'next' | 'later';
  toSelling: () => void;
}

/** What the shop orders for its customers, or keeps back for them. */
export function SpecialOrdersTab({ visit, toSelling, ...frame }: Props) {
  const t = useLanguageStore((state) => state.t);
  const shown = useStore(visit.store, (state) => state.shown);
  const [adding, setAdding] = useState(false);
  // Loads on mounting, and again if another visit is passed. The braces keep the promise from
  // being returned, which React would take for a clean-up function.
  useEffect(() => {
    void visit.load();
  }, [visit]);
  // The key by id gives each order a dialog of its own; without it, an amount dialog left open for
  // one order would stay open for the next.
  return (
    <>
      <JobsTab
        {...frame}
        visit={visit}
        titleKey="special_orders_title"
        filters={SPECIAL_ORDER_FILTERS}
        emptyKey="so_none"
        addKey="so_new"
        onAdd={() => setAdding(true)}
        renderRow={(order) => (
          <JobRow
            key={order.id}
            job={order}
            number={order.specialNumber}
            tag={order.kind === 'LAYAWAY' ? t('so_reserved_tag') : undefined}
            thing={order.description}
            badge={<SpecialOrderBadge status={order.status} />}
            onPress={() => visit.choose(order)}
          />
        )}
      />
      {shown && <SpecialOrderDialog key={shown.id} order={shown} visit={visit} toSelling={toSelling} />}
      {adding && <SpecialOrderIntakeDialog visit={visit} onClose={() => setAdding(false)} />}
    </>
  );
}
