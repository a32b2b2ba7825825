import type { Translate } from '../../../i18n/languageStore.ts';
import type { ReportLine } from '../../../printing/reportLines.ts';

const GAP = '    ';

export interface CountRow {
  name: string;
  count: number;
  totalCents: number;
}

/** Writes the lines that every section of a report is made of, in the print language. */
export interface Pen {
  t: Translate;
  money: (cents: number) => string;
  columns: (left: string, right: string) => ReportLine;
  /** The text of a key with a colon, and its value. */
  field: (key: string, value: string) => ReportLine;
  /** The beginning of a section. */
  section: (key: string) => ReportLine[];
  /** "12    CHF 48.00" */
  countAmount: (count: number, cents: number) => string;
  /** Names with their counts and amounts, each column below its heading. */
  countTable: (rows: CountRow[]) => ReportLine[];
}

export function createPen(t: Translate, money: (cents: number) => string): Pen {
  const columns = (left: string, right: string): ReportLine => ({ kind: 'columns', left, right });
  return {
    t,
    money,
    columns,
    field: (key, value) => columns(`${t(key)}:`, value),
    section: (key) => [
      { kind: 'separator', char: '-' },
      { kind: 'title', text: t(key) },
    ],
    countAmount: (count, cents) => count + GAP + money(cents),
    countTable: (rows) => {
      const table = [
        [t('zr_col_name'), t('zr_col_count'), t('zr_col_amount')] as const,
        ...rows.map(({ name, count, totalCents }) => [name, count, money(totalCents)] as const),
      ];
      const width = Math.max(...table.map(([, , amount]) => amount.length));
      return table.map(([name, count, amount]) => columns(name, count + GAP + amount.padStart(width)));
    },
  };
}
