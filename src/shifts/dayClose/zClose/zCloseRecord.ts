import { isRecord } from '../../../platform/outsideData.ts';
import { storedMarker } from '../../../platform/storedValues.ts';
import type { ReportHead } from '../dayPrint.ts';
import type { RecyclerFigures } from '../report/dayReportSections.ts';
import type { DayData } from '../report/figures.ts';
import type { ZCloseBody } from '../zCloseRules.ts';

/** A close on its way to the service or to paper: enough to find out what became of it, and to print it. */
export interface ZCloseRecord {
  body: ZCloseBody;
  /** The register had been closed before: that it is closed proves nothing. */
  wasDayClosed: boolean;
  /** The day as it stood right before; null when nobody could say. */
  summary: DayData | null;
  at: number;
  head: ReportHead;
  recycler?: RecyclerFigures | undefined;
  /** The day is sealed. Its report may be missing, when the answer got lost. */
  sealed?: true;
  answer?: DayData;
}

/** Only this file writes it. */
function readZCloseRecord(value: unknown): ZCloseRecord | undefined {
  if (!isRecord(value) || !isRecord(value.body) || !isRecord(value.head)) return undefined;
  return value as unknown as ZCloseRecord;
}

/** On the device from right before the request until its report has printed, or staff do without one. */
export const zCloseRecord = storedMarker('pos_z_close_v1', readZCloseRecord);
