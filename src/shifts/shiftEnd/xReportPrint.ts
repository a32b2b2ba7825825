import { ESCPOSBuilder, PRINT_COLUMNS } from '../../printing/escposBuilder.ts';
import { renderLinesToPrinter } from '../../printing/reportLines.ts';
import { printContext } from '../dayClose/dayPrint.ts';
import { buildShiftXReportLines } from './shiftReportLines.ts';

/** The X report of a shift as the receipt printer gets it, in the print language. */
export function buildXReportEscPos(report: unknown, restaurantName: string): Uint8Array {
  const builder = new ESCPOSBuilder().init();
  const lines = buildShiftXReportLines({ report, restaurantName, width: PRINT_COLUMNS, ...printContext() });
  renderLinesToPrinter(builder, lines, PRINT_COLUMNS);
  return builder.line().line().line().cut().toBuffer();
}
