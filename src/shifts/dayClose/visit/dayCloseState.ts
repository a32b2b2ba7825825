import type { StoreApi } from 'zustand';
import type { Stop } from '../../../platform/clock.ts';
import type { CashRecyclerConfig } from '../../../terminals/recycler/recyclerConfig.ts';
import type { DenominationMap } from '../../../terminals/recycler/recyclerInventory.ts';
import type { DayData } from '../report/figures.ts';
import type { SealedDay } from '../zClose/zCloseRecord.ts';
import type { CountMode } from '../zCloseRules.ts';

export interface DaySummary {
  /** The running figures of the register day. */
  daySummary: DayData | null;
  /** The first load has not ended yet. */
  summaryLoading: boolean;
  /** The register waits to be opened. */
  statusLocked: boolean;
  /** Counts the closes that this visit has seen. What was counted belongs to the day in which it was counted. */
  day: number;
  loadSummary: () => Promise<void>;
  refreshRegisterStatus: () => Promise<void>;
  /** Takes a summary that was read elsewhere. */
  showSummary: (summary: DayData) => void;
  /** The day has been closed here: whatever comes next speaks of another. */
  noteClosed: () => void;
}

/** By value in francs: pieces, Rappen or typed texts. */
export type ByDenomination<Value> = Readonly<Record<string, Value>>;

export interface CashCount {
  /** How the applied count was made; null while there is none. */
  countMode: CountMode | null;
  /** The day that it belongs to. */
  countedOnDay: number | null;
  noteCounts: ByDenomination<number>;
  coinCounts: ByDenomination<number>;
  amountsByDenom: ByDenomination<number>;
  manualTotal: string;
  forgetCount: () => void;

  openDialog: CountMode | null;
  wizardStep: number;
  wizardCounts: ByDenomination<number>;
  wizardAmounts: ByDenomination<string>;
  manualEntry: string;

  openCountModal: () => void;
  openAmountModal: () => void;
  openManualModal: () => void;
  /** Opens the dialog of the applied count. */
  reopenAppliedModal: () => void;
  /** Leaves the applied count as it was. */
  closeModal: () => void;
  setWizardStep: (step: number) => void;
  /** Takes what was typed for the denomination whose turn it is, or for the total. */
  typeCount: (text: string) => void;
  applyCountWizard: () => void;
  applyAmountWizard: () => void;
  applyManual: () => void;
}

export interface RecyclerTakeover {
  /** Null where the register works without a machine. */
  recyclerConfig: CashRecyclerConfig | null;
  /** What the machine holds, and since when that is known. */
  recyclerNow: DenominationMap | null;
  recyclerNowTime: string;
  /** What it held when the register day began. */
  baselineCents: number | null;
  baselineDenominations: DayData[] | null;
  baselineTime: string;
  recyclerReading: boolean;
  recyclerError: string;
  /** When its income was last taken into the count, and how much that was. */
  takeoverTime: string | null;
  takeoverOnDay: number | null;
  takeoverCents: number;
  /** The count was applied again since, with another total. */
  takeoverAdjusted: boolean;
  loadRecyclerInventory: (config: CashRecyclerConfig, sinceDate?: string) => Promise<void>;
  applyRecyclerTakeover: () => void;
}

interface Opening {
  openingInput: string;
  setOpeningInput: (text: string) => void;
}

interface Reports {
  /** The interim report, while it is read on the screen. */
  shownReport: string | null;
  /** The last day that was closed from here. */
  lastSealed: SealedDay | null;
}

export type DayCloseState = DaySummary & CashCount & RecyclerTakeover & Opening & Reports;

/** One visit to the day close. Whoever leaves forgets what was counted. */
export type DayCloseVisit = StoreApi<DayCloseState>;

/** A part of the visit's state, with its actions. What it has running ends with the visit. */
export type VisitPart<Part> = (
  set: (change: Partial<DayCloseState>) => void,
  get: () => DayCloseState,
  onEnd: (end: Stop) => void,
) => Part;
