/*
 * Takes a repair from its list to the moment the piece goes home. The list and the requests to the
 * server belong to the jobs visit; added here are the dialogs, the price being typed and the
 * intake. A paid repair passes through checkOut, confirmPickupAmount, askToCharge and
 * addRepairToCart into the cart, and selling goes on from there. An unpaid one is booked as picked
 * up directly, and its completion slip is printed.
 */
import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { ask } from '../../platform/ask.ts';
import { createJobsVisit } from '../jobs/jobsVisit.ts';
import { chargeInCart, isBeingCharged } from '../orderLink/jobCharges.ts';
import { createRepairIntake, type RepairIntake } from './intake/repairIntake.ts';
import { estimateOf, type Repair } from './repair.ts';
import { printRepairCompletion } from './repairPrints.ts';

interface RepairsState {
  /** Its price is being typed. */
  priced: Repair | null;
  /** A piece is being taken in. */
  intake: RepairIntake | null;
}

export type RepairsVisit = ReturnType<typeof createRepairsVisit>;

/** The repairs during one visit of their screen, and their way until the piece goes home. */
export function createRepairsVisit(toSelling: () => void) {
  const jobs = createJobsVisit<Repair>({
    path: '/pos/repairs',
    listName: 'repairs',
    logName: 'Repairs',
    texts: ['repairNumber', 'objectLabel', 'defect'],
  });
  // Made anew for each visit, so a half-typed price or an open intake does not outlast it.
  const store = createStore<RepairsState>(() => ({ priced: null, intake: null }));

  async function changeStatus(repair: Repair, status: string): Promise<void> {
    await jobs.occupied(() => jobs.putStatus(repair, status));
  }

  // Does not call jobs.occupied itself, as both of its callers already run inside it. The slip is
  // built from the repair that putPickup answers with, and it is not awaited, so a slow printer
  // does not hold up the screen.
  async function pickUp(repair: Repair, options?: { warranty?: boolean }): Promise<void> {
    const done = await jobs.putPickup(repair, options);
    if (done) void printRepairCompletion(done);
  }

  /** Sold like anything else; its sale is linked to the repair afterwards. */
  function addRepairToCart(repair: Repair, cents: number, { warranty }: { warranty?: true } = {}): void {
    const { id: jobId, repairNumber: number } = repair;
    const name = `${useLanguageStore.getState().t('repair_cart_item_prefix')} ${number}`;
    // When the cart refuses, everything below is skipped: the repair stays open and nobody is sent
    // to selling. The warranty key is left out entirely unless it is set.
    if (!chargeInCart({ pays: 'repair', jobId, number, name, ...(warranty && { warranty }) }, cents)) return;
    store.setState({ priced: null });
    jobs.show(null);
    toSelling();
  }

  // Needs two consents, first that of staff in the dialog, then that of jobs.toCharge. The cart is
  // touched only after both.
  async function askToCharge(repair: Repair, cents: number): Promise<void> {
    const { t } = useLanguageStore.getState();
    const agreed = await ask(t('repair_pickup_checkout'), t('repair_pickup_hint', { number: repair.repairNumber }), [
      { label: t('cancel'), kind: 'cancel', answers: false },
      { label: t('repair_pickup_checkout'), answers: true },
    ]);
    if (agreed && (await jobs.toCharge(repair))) addRepairToCart(repair, cents);
  }

  return {
    jobs,
    store,
    loadRepairs: jobs.load,
    // The intake gets a callback that sets it back to null, so it can close itself without knowing
    // this store.
    openIntake: () => store.setState({ intake: createRepairIntake(jobs, () => store.setState({ intake: null })) }),
    addRepairToCart,
    changeStatus,
    markPickedUp: (repair: Repair) => jobs.occupied(() => pickUp(repair)),

    askToCancel: (repair: Repair) =>
      jobs.occupied(async () => {
        const { t } = useLanguageStore.getState();
        // The button labelled with cancel answers false and leaves the repair as it is; only the
        // destructive one changes its status.
        const agreed = await ask(t('repair_mark_cancelled'), t('repair_cancel_confirm'), [
          { label: t('cancel'), kind: 'cancel', answers: false },
          { label: t('repair_mark_cancelled'), kind: 'destructive', answers: true },
        ]);
        if (agreed) await jobs.putStatus(repair, 'CANCELLED');
      }),

    /** Picked up and charged: it may have cost more than its estimate. */
    checkOut: (repair: Repair): void => {
      // Goes by the repair number. A repair that is already in the cart is not priced a second
      // time.
      if (isBeingCharged(repair.repairNumber)) toSelling();
      else store.setState({ priced: repair });
    },
    confirmPickupAmount: (cents: number): void => {
      // Read before the next line clears it. A double press therefore finds null the second time,
      // and an amount of 0 closes the input without charging anything.
      const { priced } = store.getState();
      store.setState({ priced: null });
      if (priced && cents > 0) void askToCharge(priced, cents);
    },
    closeAmount: () => store.setState({ priced: null }),

    /** The piece goes home unpaid; where there was an estimate, a receipt over nothing can prove it. */
    askToCloseUnpaid: (repair: Repair) =>
      jobs.occupied(async () => {
        const { t } = useLanguageStore.getState();
        const estimate = estimateOf(repair);
        // Without an estimate the hint is falsy and the filter below drops it, so no blank
        // paragraph is left in the dialog.
        const hint = estimate && t('repair_warranty_estimate_hint', { amount: formatChf(estimate) });
        const answer = await ask<'receipt' | 'close' | null>(
          t('repair_warranty_button'),
          [t('repair_warranty_confirm'), hint].filter(Boolean).join('\n\n'),
          [
            { label: t('cancel'), kind: 'cancel', answers: null },
            { label: t('confirm'), kind: 'plain', answers: 'close' },
            ...(estimate ? [{ label: t('repair_warranty_zero_receipt'), answers: 'receipt' as const }] : []),
          ],
        );
        // Closing books the pickup at once and prints the completion slip. The receipt goes
        // through the cart at 0 cents instead, so there the sale comes first. Null, from the
        // cancel button, does neither.
        if (answer === 'close') await pickUp(repair, { warranty: true });
        else if (answer === 'receipt' && (await jobs.toCharge(repair))) addRepairToCart(repair, 0, { warranty: true });
      }),
  };
}
