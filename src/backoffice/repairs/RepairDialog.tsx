/*
 * Draws one repair with its facts and history, and offers what can be done with it. Status and
 * order id together decide which step buttons appear; a press hands the repair to the visit, which
 * does the work, and the dialog is drawn again from the repair it is then given. Printing and
 * cancelling sit apart from the steps. The one thing remembered here is which step was pressed,
 * because the store of the jobs only tells that something is running.
 */
import { Calculator, Check, PackageCheck, Printer, ShieldCheck, Wrench } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import {
  JobCustomer,
  JobDialog,
  JobFacts,
  JobHistory,
  JobMoney,
  JobPapers,
  JobStepButton,
} from '../jobs/JobDialog.tsx';
import { jobTime } from '../jobs/jobTime.ts';
import { RepairBadge } from './RepairBadge.tsx';
import { estimateOf, type Repair, repairStatusLabel } from './repair.ts';
import { printRepair, printRepairCompletion } from './repairPrints.ts';
import type { RepairsVisit } from './repairsVisit.ts';

interface Props {
  repair: Repair;
  visit: RepairsVisit;
}

/** One repair: what it is at the left, its price and its next steps at the right. */
export function RepairDialog({ repair, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { status, orderId } = repair;
  // A missing, null or negative estimate becomes 0, and the comparison below then yields false, so
  // no row with 0.00 is drawn.
  const estimate = estimateOf(repair);
  return (
    <JobDialog
      number={repair.repairNumber}
      badge={<RepairBadge status={status} />}
      money={
        estimate > 0 && <JobMoney rows={[{ label: t('repair_estimate'), amount: formatChf(estimate), tone: 'main' }]} />
      }
      steps={<Steps repair={repair} visit={visit} />}
      state={`${status} ${Boolean(orderId)}`}
      onClose={() => visit.jobs.show(null)}
    >
      <JobCustomer job={repair} />
      <JobFacts
        facts={[
          { labelKey: 'repair_object', value: repair.objectLabel, main: true },
          { labelKey: 'repair_serial', value: repair.serialNumber },
          { labelKey: 'repair_accessories', value: repair.accessories },
          { labelKey: 'repair_defect', value: repair.defect },
          { labelKey: 'repair_created_at', value: jobTime(repair.createdAt) },
        ]}
      />
      <JobHistory job={repair} labelOf={(step) => repairStatusLabel(step, t)} />
    </JobDialog>
  );
}

type Step = 'work' | 'ready' | 'charge' | 'unpaid' | 'pickedUp';

/** What can follow; the last one is the next step. */
function stepsFrom({ status, orderId }: Repair): Step[] {
  // Order counts in these lists: Steps marks the last entry as the next step. For an accepted
  // piece that is 'work', with 'ready' as the short cut before it.
  if (status === 'ACCEPTED') return ['ready', 'work'];
  // Closing without payment is offered only while no order id is set. A piece in progress with an
  // order gets 'charge' and 'ready', one without gets 'unpaid' as well.
  if (status === 'IN_PROGRESS') return orderId ? ['charge', 'ready'] : ['unpaid', 'charge', 'ready'];
  // 'pickedUp' needs an order id; without one the piece leaves by 'unpaid' or 'charge', and
  // 'charge' is the next step.
  if (status === 'READY') return orderId ? ['work', 'charge', 'pickedUp'] : ['work', 'unpaid', 'charge'];
  // Picked up, cancelled and unknown states end here, so no step button is drawn.
  return [];
}

const buttons: Record<Step, Pick<ComponentProps<typeof JobStepButton>, 'icon' | 'tint'> & { labelKey: string }> = {
  work: { icon: Wrench, tint: 'orange', labelKey: 'repair_mark_in_progress' },
  ready: { icon: Check, tint: 'green', labelKey: 'repair_mark_ready' },
  charge: { icon: Calculator, tint: 'violet', labelKey: 'repair_pickup_checkout' },
  unpaid: { icon: ShieldCheck, tint: 'teal', labelKey: 'repair_warranty_button' },
  pickedUp: { icon: PackageCheck, tint: 'blue', labelKey: 'repair_mark_picked_up' },
};

function Steps({ repair, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Shared by the jobs of this visit: it does not say which button started the work, so it is read
  // together with pressed.
  const busy = useStore(visit.jobs.store, (state) => state.busy);
  const [pressed, setPressed] = useState<Step | null>(null);
  // From READY on, the receipt button prints the completion slip and the intake slip gets a button
  // of its own; before that the receipt button prints the intake slip.
  const isDone = ['READY', 'PICKED_UP'].includes(repair.status);
  const work: Record<Step, () => unknown> = {
    work: () => visit.changeStatus(repair, 'IN_PROGRESS'),
    ready: () => visit.changeStatus(repair, 'READY'),
    charge: () => visit.checkOut(repair),
    unpaid: () => visit.askToCloseUnpaid(repair),
    pickedUp: () => visit.markPickedUp(repair),
  };
  const cancel = () => {
    // Cancelling is no step. Without this, the step pressed earlier would show as busy while the
    // cancelling runs.
    setPressed(null);
    void visit.askToCancel(repair);
  };
  const steps = stepsFrom(repair);
  return (
    <>
      <JobPapers>
        {['ACCEPTED', 'IN_PROGRESS'].includes(repair.status) && (
          <Button kind="remove" disabled={busy} onPress={cancel}>
            {t('repair_mark_cancelled')}
          </Button>
        )}
        {isDone && <WorkButton work={() => printRepair(repair)}>{t('repair_print_intake')}</WorkButton>}
        <WorkButton icon={Printer} work={() => (isDone ? printRepairCompletion(repair) : printRepair(repair))}>
          {t('repair_print_receipt')}
        </WorkButton>
      </JobPapers>
      {steps.map((step) => {
        const { labelKey, ...look } = buttons[step];
        return (
          <JobStepButton
            key={step}
            {...look}
            next={step === steps.at(-1)}
            busy={busy && step === pressed}
            disabled={busy && step !== pressed && step !== 'charge'}
            onPress={() => {
              // 'charge' is kept as null, so its button never shows as busy, and the rule for
              // disabled above leaves it open while another step runs.
              setPressed(step === 'charge' ? null : step);
              void work[step]();
            }}
          >
            {t(labelKey)}
          </JobStepButton>
        );
      })}
    </>
  );
}
