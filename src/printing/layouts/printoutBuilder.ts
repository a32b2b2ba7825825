import { ESCPOSBuilder, PRINT_COLUMNS } from '../escposBuilder.ts';
import { printText } from '../printText.ts';
import { breakText, toPrintable } from '../reportLines.ts';

/** Breaks between words what the printer would break anywhere; what follows stands as far in as the beginning. */
function paperLines(text: string): string[] {
  const [start = ''] = /^ {0,8}(?:> )?/.exec(text) ?? [];
  return text
    .slice(start.length)
    .split(/\r\n|\r|\n/)
    .flatMap((part) => breakText(toPrintable(part), PRINT_COLUMNS - start.length))
    .map((line, at) => (at === 0 ? start : ' '.repeat(start.length)) + line);
}

/**
 * The builder of the layouts: a note, name or address prints with letters that every printer has, can never command the
 * printer, and stays readable when it is long.
 */
export class PrintoutBuilder extends ESCPOSBuilder {
  override text(text: string): this {
    return super.text(toPrintable(text));
  }

  override line(text = ''): this {
    for (const line of paperLines(text)) super.line(line);
    return this;
  }

  /** The right text always ends in the last column: beside the end of the left one, or below when there is no room. */
  override columns(left: string, right: string): this {
    const lefts = paperLines(left);
    const rights = paperLines(right);
    const beside = `${lefts.at(-1)} ${rights[0]}`.length <= PRINT_COLUMNS;
    for (const line of beside ? lefts.slice(0, -1) : lefts) super.line(line);
    if (beside) super.columns(lefts.at(-1) ?? '', rights.shift() ?? '');
    for (const line of rights) super.line(line.padStart(PRINT_COLUMNS));
    return this;
  }

  /** "tall" is double height, "large" double width too; without either the size stays as it is. */
  boldLine(text: string, size?: 'tall' | 'large'): this {
    if (size === 'tall') this.doubleHeight(true);
    if (size === 'large') this.large(true);
    this.bold(true).line(text).bold(false);
    return size ? this.large(false) : this;
  }

  /** The label of this key with a colon, and its value at the right margin. */
  field(key: string, value: string): this {
    return this.columns(`${printText(key)}:`, value);
  }
}
