import { ESCPOSBuilder } from '../../printing/escposBuilder.ts';
import { renderLinesToPrinter } from '../../printing/reportLines.ts';
import { printContext } from '../dayClose/dayPrint.ts';
import { buildShiftXReportLines } from './shiftReportLines.ts';

/** Narrower than a receipt. */
const COLUMNS = 32;

/** The X report of a shift as the receipt printer gets it, in the print language. */
export function buildXReportEscPos(report: unknown, restaurantName: string, width = COLUMNS): Uint8Array {
  const builder = new ESCPOSBuilder().init();
  const lines = buildShiftXReportLines({ report, restaurantName, width, ...printContext() });
  renderLinesToPrinter(builder, lines, width);
  return builder.line().line().line().cut().toBuffer();
}
