import type { Translate } from '../../i18n/languageStore.ts';
import type { Job } from '../jobs/jobRecord.ts';

/** A piece that somebody has left with the shop to be mended. */
export interface Repair extends Job {
  /** Also on its slips, as a code that can be scanned. */
  repairNumber: string;
  objectLabel: string;
  serialNumber?: string | null;
  accessories?: string | null;
  /** What is broken, or to be done. */
  defect: string;
  estimateCents?: number | null;
}

export const REPAIR_FILTERS = [
  { key: 'all', labelKey: 'repair_status_all' },
  { key: 'ACCEPTED', labelKey: 'repair_status_accepted' },
  { key: 'IN_PROGRESS', labelKey: 'repair_status_in_progress' },
  { key: 'READY', labelKey: 'repair_status_ready' },
  { key: 'PICKED_UP', labelKey: 'repair_status_picked_up' },
] as const;

const LABEL_KEYS: Readonly<Record<string, string>> = {
  ACCEPTED: 'repair_status_accepted',
  IN_PROGRESS: 'repair_status_in_progress',
  READY: 'repair_status_ready',
  PICKED_UP: 'repair_status_picked_up',
  CANCELLED: 'repair_status_cancelled',
};

/** A state that the register does not know is shown as it came. */
export const repairStatusLabel = (status: string, t: Translate): string => {
  const key = Object.hasOwn(LABEL_KEYS, status) && LABEL_KEYS[status];
  return key ? t(key) : status;
};

/** The estimate, where there is one to speak of. */
export const estimateOf = ({ estimateCents }: Repair): number =>
  typeof estimateCents === 'number' && estimateCents > 0 ? estimateCents : 0;
