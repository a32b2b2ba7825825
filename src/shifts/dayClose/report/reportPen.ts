import type { Translate } from '../../../i18n/languageStore.ts';
import type { ReportLine } from '../../../printing/reportLines.ts';

const GAP = '    ';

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
  /** Above rows with a count and an amount. */
  countHeading: () => ReportLine;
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
    countHeading: () => columns(t('zr_col_name'), t('zr_col_count') + GAP + t('zr_col_amount')),
  };
}
