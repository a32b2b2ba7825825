import type { Translate } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import type { Job } from '../jobs/jobRecord.ts';
import { ALL_JOBS } from '../jobs/jobsVisit.ts';

/** Goods that the shop orders for one customer, or keeps back for one. The service keeps the record. */
export interface SpecialOrder extends Job {
  specialNumber: string;
  /** "LAYAWAY": a piece from the showcase that is kept back. */
  kind?: string | null;
  description: string;
  targetCents?: number | null;
  /** What the customer has paid so far. */
  depositCents?: number | null;
  notes?: string | null;
}

interface State {
  labelKey: string;
  tone: 'info' | 'success' | 'neutral' | 'danger';
}

const STATES: Readonly<Record<string, State>> = {
  ORDERED: { labelKey: 'so_status_ordered', tone: 'info' },
  ARRIVED: { labelKey: 'so_status_arrived', tone: 'success' },
  PICKED_UP: { labelKey: 'so_status_picked_up', tone: 'neutral' },
  CANCELLED: { labelKey: 'repair_status_cancelled', tone: 'danger' },
  // Stands in the history alone.
  DEPOSIT: { labelKey: 'so_deposit_label', tone: 'info' },
};

const stateOf = (status: string): State | undefined => (Object.hasOwn(STATES, status) ? STATES[status] : undefined);

export const specialOrderStateText = (status: string, t: Translate): string => {
  const state = stateOf(status);
  return state ? t(state.labelKey) : status;
};

export const specialOrderStateTone = (status: string): State['tone'] => stateOf(status)?.tone ?? 'info';

export const SPECIAL_ORDER_FILTERS = [
  { key: ALL_JOBS, labelKey: 'repair_status_all' },
  ...['ORDERED', 'ARRIVED', 'PICKED_UP'].map((key) => ({ key, labelKey: stateOf(key)?.labelKey ?? key })),
];

type Prices = Pick<SpecialOrder, 'targetCents' | 'depositCents'>;

/** What is left to pay; 0 or less also without an agreed price. */
export const restCents = ({ targetCents, depositCents }: Prices): number =>
  amountOf(targetCents) - amountOf(depositCents);

/** Its deposits make the agreed price. */
export const isCovered = (order: Prices): boolean => amountOf(order.targetCents) > 0 && restCents(order) <= 0;
