/*
 * Shows one special order in a job dialog and offers the steps that its status allows. `Money`
 * works out the amounts and `Steps` the buttons, whose work is done by functions that get the
 * visit and the order. A deposit asks for its amount at once, the rest when `chargeRest` calls the
 * function it is given. Both end up in `typing`, which opens the same amount dialog for either
 * payment.
 */
import { Calculator, Check, HandCoins, PackageCheck, Printer } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf, formatChf } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { AmountDialog } from '../jobs/AmountDialog.tsx';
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
import { SpecialOrderBadge } from './SpecialOrderBadge.tsx';
import style from './SpecialOrderDialog.module.css';
import { restCents, type SpecialOrder, specialOrderStateText } from './specialOrder.ts';
import {
  addSpecialToCart,
  cancelSpecialOrder,
  changeSoStatus,
  chargeRest,
  markSoPickedUp,
  printSpecial,
  type SpecialOrderPayment,
} from './specialOrderSteps.ts';
import type { SpecialOrdersVisit } from './specialOrdersVisit.ts';

interface Props {
  order: SpecialOrder;
  visit: SpecialOrdersVisit;
  toSelling: () => void;
}

/** One special order: what it is, what was paid for it, and what comes next. */
export function SpecialOrderDialog({ order, visit, toSelling }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Which payment the amount dialog asks for; null keeps it closed. The kind chooses the title and
  // goes on to `addSpecialToCart` with the cents.
  const [typing, setTyping] = useState<SpecialOrderPayment | null>(null);
  const { status, description, notes } = order;
  // `state` joins id, status and sale, so the text differs as soon as one of them does: `a1
  // ARRIVED ` without a sale, `a1 ARRIVED s9` with one.
  return (
    <>
      <JobDialog
        number={order.specialNumber}
        badge={<SpecialOrderBadge status={status} />}
        state={`${order.id} ${status} ${order.orderId ?? ''}`}
        money={<Money order={order} />}
        steps={<Steps order={order} visit={visit} toSelling={toSelling} onType={setTyping} />}
        onClose={() => visit.show(null)}
      >
        <JobCustomer job={order} />
        <JobFacts
          facts={[
            { labelKey: 'so_description', value: description, main: true },
            { labelKey: 'so_note', value: notes },
            { labelKey: 'repair_created_at', value: jobTime(order.createdAt) },
          ]}
        />
        <JobHistory job={order} labelOf={(state) => specialOrderStateText(state, t)} />
      </JobDialog>
      {typing && (
        <AmountDialog
          title={t(typing === 'deposit' ? 'so_deposit_title' : 'so_rest_title')}
          onConfirm={(cents) => addSpecialToCart(visit, order, cents, typing, toSelling)}
          onClose={() => setTyping(null)}
        />
      )}
    </>
  );
}

/**
 * Any other status counts as closed, also an unknown one: then there is no cancelling, no deposit
 * and no rest.
 */
const isOpen = ({ status }: SpecialOrder): boolean => status === 'ORDERED' || status === 'ARRIVED';

function Money({ order }: { order: SpecialOrder }) {
  const t = useLanguageStore((state) => state.t);
  const [target, deposit] = [amountOf(order.targetCents), amountOf(order.depositCents)];
  // A rest is worked out only while the order is open, has no `orderId` and has a deposit.
  // Otherwise it is 0 and gets no row.
  const rest = isOpen(order) && !order.orderId && deposit > 0 ? restCents(order) : 0;
  // At most one row is the main one: the rest if there is one, else the target price. A target of
  // 500.00 with a deposit of 200.00 and a rest of 300.00 gives three rows, the last one main. Once
  // `orderId` is set, the rest falls away and the target takes over. Amounts of 0 get no row.
  const rows = [
    ...(target > 0
      ? [{ label: t('so_target_price'), amount: formatChf(target), ...(rest <= 0 && { tone: 'main' as const }) }]
      : []),
    ...(deposit > 0 ? [{ label: t('so_deposit_label'), amount: formatChf(deposit), tone: 'in' as const }] : []),
    ...(rest > 0 ? [{ label: t('so_rest_title'), amount: formatChf(rest), tone: 'main' as const }] : []),
  ];
  return (
    <div>
      <JobMoney rows={rows} />
      {deposit > 0 && <p className={style.hint}>{t('so_deposit_paid_hint', { amount: formatChf(deposit) })}</p>}
    </div>
  );
}

/**
 * The amount dialog belongs to the parent; `onType` tells it which payment to ask for.
 */
interface StepsProps extends Props {
  onType: (payment: SpecialOrderPayment) => void;
}

function Steps({ order, visit, toSelling, onType }: StepsProps) {
  const t = useLanguageStore((state) => state.t);
  // While this is true, cancelling and marking as arrived or picked up are disabled. Selecting
  // just this field spares a new render when something else in the visit changes.
  const busy = useStore(visit.store, (state) => state.busy);
  const hasArrived = order.status === 'ARRIVED';
  // Decides which step is marked as next. In `ORDERED` it is the arrival, in `ARRIVED` the rest,
  // and with an `orderId` the handing over, so an open order has exactly one.
  const isPaid = hasArrived && !!order.orderId;
  return (
    <>
      <JobPapers>
        {isOpen(order) && (
          <Button kind="remove" disabled={busy} onPress={() => void cancelSpecialOrder(visit, order)}>
            {t('repair_mark_cancelled')}
          </Button>
        )}
        <WorkButton icon={Printer} work={() => printSpecial(order)}>
          {t('repair_print_receipt')}
        </WorkButton>
      </JobPapers>
      {isOpen(order) && (
        <JobStepButton icon={HandCoins} tint="violet" onPress={() => onType('deposit')}>
          {t('so_deposit_button')}
        </JobStepButton>
      )}
      {hasArrived && (
        <JobStepButton
          icon={Calculator}
          tint="violet"
          next={!isPaid}
          onPress={() => void chargeRest(visit, order, () => onType('rest'), toSelling)}
        >
          {t('so_rest_button')}
        </JobStepButton>
      )}
      {isPaid && (
        <JobStepButton icon={Check} next disabled={busy} onPress={() => void markSoPickedUp(visit, order)}>
          {t('so_mark_picked_up')}
        </JobStepButton>
      )}
      {order.status === 'ORDERED' && (
        <JobStepButton
          icon={PackageCheck}
          next
          disabled={busy}
          onPress={() => void changeSoStatus(visit, order, 'ARRIVED')}
        >
          {t('so_mark_arrived')}
        </JobStepButton>
      )}
    </>
  );
}
