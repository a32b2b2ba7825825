import { PRINT_COLUMNS } from '../../printing/escposBuilder.ts';
import type { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { toPrintable } from '../../printing/reportLines.ts';

const INDENT = '  ';

/** Breaks a text between words. A word longer than a line stands alone, and an empty text gives no line. */
export function wrap(text: string, width = PRINT_COLUMNS): string[] {
  const lines: string[] = [];
  for (const word of toPrintable(text).split(/\s+/).filter(Boolean)) {
    const longer = `${lines.at(-1)} ${word}`;
    if (lines.length > 0 && longer.length <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}

/** Writes a text of any length below its label, a little further in. */
export function writeIndented(paper: PrintoutBuilder, text: string): void {
  for (const line of wrap(text, PRINT_COLUMNS - INDENT.length)) paper.line(INDENT + line);
}
