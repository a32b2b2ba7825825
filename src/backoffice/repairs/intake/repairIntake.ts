/*
 * Keeps what is typed about a piece and prepares it for the shared job intake, which does the
 * sending and closing. A name can come from typing, from a product code looked up after a short
 * pause, or from an item on an old receipt, and all three write to the same fields. Lookups run on
 * their own, so each answer is checked against the present form before it may change anything.
 */
import { createStore } from 'zustand';
import { typedAmountCents } from '../../../money.ts';
import { after, type Stop } from '../../../platform/clock.ts';
import { fieldsOf, textOf } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';
import { normalizeScannedEan } from '../../../shop/products/scannedCodes.ts';
import { withChosen } from '../../chosenFields.ts';
import { createJobIntake } from '../../jobs/intake/jobIntake.ts';
import type { JobsVisit } from '../../jobs/jobsVisit.ts';
import type { Repair } from '../repair.ts';
import { printRepair } from '../repairPrints.ts';
import { type BoughtItem, createReceiptSearch, type ReceiptSearch } from './receiptSearch.ts';

/** What is typed of the piece. */
export interface PieceFields {
  objectLabel: string;
  ean: string;
  serialNumber: string;
  accessories: string;
  defect: string;
  /**
   * Stays text, such as 12,50, until body() turns it into cents.
   */
  estimate: string;
}

interface IntakeState {
  fields: PieceFields;
  /** The product with the typed code is called so, and not like the piece. */
  suggested: string | null;
  /** Somebody looks for the receipt with which the piece was bought. */
  receipt: ReceiptSearch | null;
}

/**
 * Each change of the code starts this pause anew, so a code typed digit by digit asks once it
 * rests.
 */
const LOOK_UP_AFTER_MS = 350;

export type RepairIntake = ReturnType<typeof createRepairIntake>;

/** One opening of the form in which a piece is taken in. */
export function createRepairIntake(visit: JobsVisit<Repair>, onClose: () => void) {
  const store = createStore<IntakeState>(() => ({
    fields: { objectLabel: '', ean: '', serialNumber: '', accessories: '', defect: '', estimate: '' },
    suggested: null,
    receipt: null,
  }));
  const { getState, setState } = store;
  // Does nothing at first, so it can be called without asking whether a lookup waits.
  let stopWaiting: Stop = () => {};
  /** What the article of a receipt that was chosen last has brought along. */
  let brought: Pick<PieceFields, 'objectLabel' | 'serialNumber' | 'ean'> | undefined;

  // Merges into the newest fields, so a late answer does not undo typing in another field.
  const change = (changes: Partial<PieceFields>): void =>
    setState(({ fields }) => ({ fields: { ...fields, ...changes } }));

  async function lookUp(ean: string): Promise<void> {
    if (!intake.isOpen()) return;
    try {
      const answer = fieldsOf((await api.get(`/pos/products/by-ean/${encodeURIComponent(ean)}`)).data);
      // The product may be wrapped in product or be the answer itself.
      const name = textOf(fieldsOf(answer.product ?? answer).name);
      const { fields } = getState();
      // During the request the code may have changed or the form closed; the name would then
      // belong to something else.
      if (!name || fields.ean !== ean || !intake.isOpen()) return;
      const piece = fields.objectLabel.trim();
      // An empty name is filled in, a different one only gets a suggestion, and the same one needs
      // nothing.
      if (!piece) change({ objectLabel: name });
      else if (piece !== name) setState({ suggested: name });
    } catch {
      // Then somebody types what it is.
    }
  }

  const intake = createJobIntake<Repair>({
    visit,
    print: printRepair,
    onClose,
    missing: () => {
      const { objectLabel, defect } = getState().fields;
      // Spaces alone count as missing.
      return [...(objectLabel.trim() ? [] : ['repair_object']), ...(defect.trim() ? [] : ['repair_defect'])];
    },
    body: () => {
      const { objectLabel, ean, serialNumber, accessories, defect, estimate } = getState().fields;
      // Empty optional fields become undefined and drop out of the JSON; an estimate of 0 goes the
      // same way.
      return {
        objectLabel: objectLabel.trim(),
        serialNumber: serialNumber.trim() || undefined,
        ean: ean.trim() || undefined,
        accessories: accessories.trim() || undefined,
        defect: defect.trim(),
        estimateCents: typedAmountCents(estimate) || undefined,
      };
    },
  });

  return {
    intake,
    store,
    type: (name: keyof PieceFields, value: string) => change({ [name]: value }),
    onEanChange: (typed: string): void => {
      const ean = normalizeScannedEan(typed);
      change({ ean });
      // The old suggestion belonged to the code before.
      setState({ suggested: null });
      stopWaiting();
      // Seven digits ask nothing. Stopping ends only the pause; a request already sent is caught
      // by the comparison in lookUp.
      if (/^\d{8,14}$/.test(ean)) stopWaiting = after(LOOK_UP_AFTER_MS, () => void lookUp(ean));
    },
    applySuggested: (): void => {
      const { suggested } = getState();
      if (suggested) change({ objectLabel: suggested });
      setState({ suggested: null });
    },
    /** The piece was bought here. */
    takeOver: ({ productName, serialNumber, ean }: BoughtItem): void => {
      // A waiting lookup would otherwise still run after the receipt has named the piece.
      stopWaiting();
      const found = { objectLabel: productName, serialNumber, ean: normalizeScannedEan(ean) };
      // Needs the previous article too, to tell its values from typed ones, so brought may be
      // replaced only afterwards.
      change(withChosen(getState().fields, found, brought));
      brought = found;
      setState({ suggested: null, receipt: null });
    },
    openFromReceipt: () => setState({ receipt: createReceiptSearch() }),
    closeReceipt: () => setState({ receipt: null }),
  };
}
