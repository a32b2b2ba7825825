/*
 * Lists the repairs and lays up to three dialogs beside the list: the chosen repair, the intake
 * form and the question for the pickup amount. Each depends on its own value in a store, so
 * opening or closing one means setting that value in the visit, and the tab keeps no state itself.
 */
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { AmountDialog } from '../jobs/AmountDialog.tsx';
import { JobRow } from '../jobs/JobRow.tsx';
import { JobsTab } from '../jobs/JobsTab.tsx';
import { RepairIntakeDialog } from './intake/RepairIntakeDialog.tsx';
import { RepairBadge } from './RepairBadge.tsx';
import { RepairDialog } from './RepairDialog.tsx';
import { estimateOf, REPAIR_FILTERS } from './repair.ts';
import type { RepairsVisit } from './repairsVisit.ts';

interface Props {
  visit: RepairsVisit;
  tabs: ReactNode;
  banner: ReactNode;
  /** A sale waits to be linked: that comes first. */
  adds: 'next' | 'later';
}

/**
 * Tabs, banner and adds are only passed on to JobsTab through head.
 */
export function RepairsTab({ visit, ...head }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { jobs } = visit;
  // Set by choosing a row and cleared when RepairDialog closes.
  const shown = useStore(jobs.store, (state) => state.shown);
  // The amount dialog is open as long as priced holds a repair. It expects that repair's estimate,
  // or 0 where there is none.
  const { priced, intake } = useStore(visit.store);
  return (
    <>
      <JobsTab
        {...head}
        visit={jobs}
        titleKey="repairs_title"
        filters={REPAIR_FILTERS}
        emptyKey="repair_none"
        addKey="repair_new"
        onAdd={visit.openIntake}
        refreshable
        renderRow={(repair) => (
          <JobRow
            key={repair.id}
            job={repair}
            number={repair.repairNumber}
            thing={repair.objectLabel}
            badge={<RepairBadge status={repair.status} />}
            onPress={() => jobs.choose(repair)}
          />
        )}
      />
      {shown && <RepairDialog repair={shown} visit={visit} />}
      {intake && <RepairIntakeDialog piece={intake} />}
      {priced && (
        <AmountDialog
          title={t('repair_pickup_amount_title')}
          expectedCents={estimateOf(priced)}
          onConfirm={visit.confirmPickupAmount}
          onClose={visit.closeAmount}
        />
      )}
    </>
  );
}
