/*
 * Keeps a cash count in two layers: drafts that the dialogs edit, and the applied count that
 * countedCentsOf reads. Opening a dialog copies the applied values into its draft, typing changes
 * the draft alone, and applying writes it back with the current day and closes the dialog. Pieces
 * and amounts are keyed by denomination in francs, amounts are held in Rappen, and the manual
 * total stays typed text until it is read.
 */
import { formatFrancs, typedAmountCents } from '../../../money.ts';
import { CASH_COINS, CASH_NOTES } from '../../../terminals/recycler/recyclerInventory.ts';
import { type CountMode, hasAppliedCount } from '../zCloseRules.ts';
import type { ByDenomination, CashCount, VisitPart } from './dayCloseState.ts';

/** In the order in which they are counted. In francs. */
export const DENOMINATIONS: readonly number[] = [...CASH_NOTES, ...CASH_COINS];
/** The step of the dialog that follows the last denomination. */
export const SUMMARY_STEP = DENOMINATIONS.length;

/**
 * Franc values such as 0.05 are inexact in binary, so the sum is rounded after scaling: three
 * pieces of 0.05 add up to 0.15000000000000002 and give 15 Rappen.
 */
const centsOfPieces = (counts: ByDenomination<number>): number =>
  Math.round(Object.entries(counts).reduce((sum, [value, pieces]) => sum + Number(value) * pieces, 0) * 100);

const onlyAmounts = (text: string): string => text.replace(/[^\d.,]/g, '');

/** What was counted and applied; 0 without a count. */
export function countedCentsOf(count: CashCount): number {
  // Applying in one mode leaves the values of the other modes in place, so only those of countMode
  // may be summed.
  switch (count.countMode) {
    case 'count':
      return centsOfPieces({ ...count.noteCounts, ...count.coinCounts });
    case 'amount':
      return Object.values(count.amountsByDenom).reduce((sum, cents) => sum + cents, 0);
    case 'manual':
      return typedAmountCents(count.manualTotal);
    default:
      return 0;
  }
}

/** What the open dialog holds of a denomination, in Rappen. */
export const wizardCentsOf = ({ openDialog, wizardCounts, wizardAmounts }: CashCount, value: number): number =>
  openDialog === 'amount'
    ? typedAmountCents(wizardAmounts[value] ?? '')
    : Math.round(value * (wizardCounts[value] ?? 0) * 100);

export const runningTotalOf = (count: CashCount): number =>
  DENOMINATIONS.reduce((sum, value) => sum + wizardCentsOf(count, value), 0);

const filled = (entries: (readonly [number, number])[]): ByDenomination<number> =>
  Object.fromEntries(entries.filter(([, value]) => value > 0));

const NOTHING_COUNTED = {
  countMode: null,
  countedOnDay: null,
  noteCounts: {},
  coinCounts: {},
  amountsByDenom: {},
  manualTotal: '',
};

/** The cash that was counted, and the dialogs in which it is counted. Only what is applied counts. */
export const cashCount: VisitPart<CashCount> = (set, get) => {
  const apply = (change: Partial<CashCount> & { countMode: CountMode }) => {
    // The count is set first because countedCentsOf reads it back through get(). With 500.00 taken
    // over and 480.00 applied, takeoverAdjusted becomes true; applying 500.00 again clears it.
    set({ ...change, countedOnDay: get().day, openDialog: null });
    const { takeoverTime, takeoverCents } = get();
    if (takeoverTime) set({ takeoverAdjusted: countedCentsOf(get()) !== takeoverCents });
  };
  const piecesOf = (values: readonly number[]) =>
    filled(values.map((value) => [value, get().wizardCounts[value] ?? 0] as const));

  return {
    ...NOTHING_COUNTED,
    // Resets the applied count only; drafts and an open dialog stay.
    forgetCount: () => set(NOTHING_COUNTED),
    openDialog: null,
    wizardStep: 0,
    wizardCounts: {},
    wizardAmounts: {},
    manualEntry: '',

    openCountModal: () => {
      const { noteCounts, coinCounts } = get();
      set({ openDialog: 'count', wizardStep: 0, wizardCounts: { ...noteCounts, ...coinCounts } });
    },
    openAmountModal: () => {
      const amounts = Object.entries(get().amountsByDenom).filter(([, cents]) => cents > 0);
      const wizardAmounts = Object.fromEntries(amounts.map(([value, cents]) => [value, formatFrancs(cents)]));
      set({ openDialog: 'amount', wizardStep: 0, wizardAmounts });
    },
    openManualModal: () => set({ openDialog: 'manual', manualEntry: get().manualTotal }),
    reopenAppliedModal: () => {
      const { countMode, openCountModal, openAmountModal, openManualModal } = get();
      const open = { count: openCountModal, amount: openAmountModal, manual: openManualModal };
      if (hasAppliedCount(countMode)) open[countMode]();
    },
    closeModal: () => set({ openDialog: null }),
    setWizardStep: (step) => set({ wizardStep: Math.min(SUMMARY_STEP, Math.max(0, step)) }),
    typeCount: (text) => {
      const { openDialog, wizardStep, wizardCounts, wizardAmounts } = get();
      const value = DENOMINATIONS[wizardStep];
      if (openDialog === 'manual') set({ manualEntry: onlyAmounts(text) });
      else if (value === undefined) return;
      else if (openDialog === 'amount') set({ wizardAmounts: { ...wizardAmounts, [value]: onlyAmounts(text) } });
      else set({ wizardCounts: { ...wizardCounts, [value]: Math.max(0, Number.parseInt(text, 10) || 0) } });
    },
    applyCountWizard: () =>
      apply({ countMode: 'count', noteCounts: piecesOf(CASH_NOTES), coinCounts: piecesOf(CASH_COINS) }),
    // The amounts are worked out while openDialog is still 'amount', since wizardCentsOf would
    // otherwise read the piece counts; apply closes the dialog only afterwards.
    applyAmountWizard: () =>
      apply({
        countMode: 'amount',
        amountsByDenom: filled(DENOMINATIONS.map((value) => [value, wizardCentsOf(get(), value)] as const)),
      }),
    applyManual: () => apply({ countMode: 'manual', manualTotal: get().manualEntry }),
  };
};
