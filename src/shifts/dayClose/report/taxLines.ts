/*
 * Turns tax rows into two-sided printer lines, with a total row summed from the raw cents. Titles
 * and amounts become text first, because a layout is chosen by the measured length of its lines.
 * The two wider layouts are tried in order; the stacked one is the last resort and is taken
 * unmeasured, so its lines may still exceed the width.
 */
import { type ReportLine, toPrintable } from '../../../printing/reportLines.ts';
import type { TaxRow } from './daySections.ts';
import { sumOf } from './figures.ts';
import type { Pen } from './reportPen.ts';

const GAP = '    ';

type Row = Record<'head' | 'gross' | 'net' | 'tax', string>;
type Columns = [left: string, right: string];

/**
 * Drops what stands before the first digit or minus sign: "CHF 48.00" becomes "48.00", and "CHF
 * -5.00" keeps its minus.
 */
const withoutCurrency = (amount: string): string => amount.replace(/^[^\d-]+/, '');

/** The taxes by rate and their total, in the roomiest of three layouts that all lines fit. */
export function taxLines(pen: Pen, taxes: TaxRow[], width: number): ReportLine[] {
  const titleOf = (key: string) => toPrintable(pen.t(key));
  const titles: Row = {
    head: titleOf('zr_col_rate'),
    gross: titleOf('zr_col_gross'),
    net: titleOf('zr_col_net'),
    tax: titleOf('zr_col_tax'),
  };
  const rowOf = (head: string, { grossCents, netCents, taxCents }: Omit<TaxRow, 'ratePercent'>): Row => ({
    head,
    gross: pen.money(grossCents),
    net: pen.money(netCents),
    tax: pen.money(taxCents),
  });
  const rows = [
    ...taxes.map((tax) => rowOf(`${tax.ratePercent}%`, tax)),
    rowOf(titleOf('zr_total'), {
      grossCents: sumOf(taxes, 'grossCents'),
      netCents: sumOf(taxes, 'netCents'),
      taxCents: sumOf(taxes, 'taxCents'),
    }),
  ];
  // The 1 keeps a space between both sides: at width 32, sides of 15 and 16 fit, 16 and 16 do not.
  // One line that is too long rejects the layout for the whole table.
  const fits = (lines: Columns[]) => lines.every(([left, right]) => left.length + right.length + 1 <= width);
  const lines = [loose, aligned].map((layout) => layout(titles, rows)).find(fits) ?? stacked(titles, rows);
  return lines.map(([left, right]) => pen.columns(left, right));
}

const loose = (titles: Row, rows: Row[]): Columns[] =>
  [titles, ...rows].map(({ head, gross, net, tax }) => [head + GAP + gross, net + GAP + tax]);

function aligned(titles: Row, rows: Row[]): Columns[] {
  const table = [
    titles,
    ...rows.map(({ head, gross, net, tax }) => ({
      head,
      gross: withoutCurrency(gross),
      net: withoutCurrency(net),
      tax: withoutCurrency(tax),
    })),
  ];
  // Titles are measured too, so a heading longer than its amounts widens the column.
  const widthOf = (field: keyof Row) => Math.max(...table.map((row) => row[field].length));
  return table.map(({ head, gross, net, tax }) => [
    `${head.padEnd(widthOf('head'))}  ${gross.padStart(widthOf('gross'))}`,
    `${net.padStart(widthOf('net'))}  ${tax.padStart(widthOf('tax'))}`,
  ]);
}

const stacked = (titles: Row, rows: Row[]): Columns[] =>
  rows.flatMap(({ head, gross, net, tax }): Columns[] => [
    [head, `${titles.gross} ${gross}`],
    [`  ${titles.net} ${withoutCurrency(net)}`, `${titles.tax} ${withoutCurrency(tax)}`],
  ]);
