import { isRecord } from '../../../platform/outsideData.ts';
import { inOneStep, storedMarker } from '../../../platform/storedValues.ts';
import type { ReportHead } from '../dayPrint.ts';
import type { RecyclerFigures } from '../report/dayReportSections.ts';
import type { DayData } from '../report/figures.ts';
import type { ZCloseBody } from '../zCloseRules.ts';

/** A close on its way to the service: enough to find out what became of it, and to print it. */
export interface ZCloseRecord {
  body: ZCloseBody;
  /** The register had been closed before: that it is closed proves nothing. */
  wasDayClosed: boolean;
  /** The day as it stood right before; null when nobody could say. */
  summary: DayData | null;
  at: number;
  head: ReportHead;
  recycler?: RecyclerFigures | undefined;
}

export interface SealedDay extends ZCloseRecord {
  /** What the service said to it; missing when that got lost. */
  answer?: DayData | undefined;
  /** Staff have its paper, or do without for now. */
  isTold?: true;
}

/** Only this file writes them. */
function readRecord<Kind extends ZCloseRecord>(value: unknown): Kind | undefined {
  if (!isRecord(value) || !isRecord(value.body) || !isRecord(value.head)) return undefined;
  return value as unknown as Kind;
}

/** On the device from right before the request until it is clear what became of it. */
export const sentClose = storedMarker('pos_z_close_v1', readRecord<ZCloseRecord>);

/** The last day that was closed from here. Its report can be printed until the next one is. */
export const lastSealed = storedMarker('pos_z_sealed_v1', readRecord<SealedDay>);

/** No answer or look that comes late may end another close than its own. */
export const endSentClose = ({ at }: ZCloseRecord): Promise<boolean> =>
  sentClose.change((sent) => (sent?.at === at ? null : sent));

export const noteSealed = (day: SealedDay): Promise<boolean> =>
  inOneStep(() => {
    lastSealed.change(() => day);
    endSentClose(day);
  });

export const noteTold = ({ at }: SealedDay): Promise<boolean> =>
  lastSealed.change((day) => (day?.at === at ? { ...day, isTold: true } : day));
