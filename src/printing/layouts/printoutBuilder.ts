import { ESCPOSBuilder, PRINT_COLUMNS, type RenderPayload } from '../escposBuilder.ts';
import { printText } from '../printText.ts';
import { breakText, toPrintable } from '../reportLines.ts';

/** Breaks between words what the printer would break anywhere; what follows stands as far in as the beginning. */
function paperLines(text: string, columns: number): string[] {
  const [start = ''] = /^ {0,8}(?:>{1,2} )?/.exec(text) ?? [];
  return text
    .slice(start.length)
    .split(/\r\n|\r|\n/)
    .flatMap((part) => breakText(toPrintable(part), columns - start.length))
    .map((line, at) => (at === 0 ? start : ' '.repeat(start.length)) + line);
}

/** What is drawn keeps its letters, in their order: a hidden character in a name must not turn the line around. */
const withoutCommands = (text: string): string => text.replace(/\p{Bidi_Control}/gu, '').replace(/\p{Cc}/gu, ' ');

/**
 * The builder of the layouts: a note, name or address prints with letters that every printer has, can never command the
 * printer, and stays readable when it is long.
 */
export class PrintoutBuilder extends ESCPOSBuilder {
  /** Columns that a letter takes. */
  private letterWidth = 1;

  /** Letters that a line takes at the present size. */
  private get room(): number {
    return Math.floor(PRINT_COLUMNS / this.letterWidth);
  }

  override init(): this {
    this.letterWidth = 1;
    return super.init();
  }

  override doubleHeight(on: boolean): this {
    this.letterWidth = 1;
    return super.doubleHeight(on);
  }

  override doubleWidth(on: boolean): this {
    this.letterWidth = on ? 2 : 1;
    return super.doubleWidth(on);
  }

  override large(on: boolean): this {
    this.letterWidth = on ? 2 : 1;
    return super.large(on);
  }

  override size(width: number, height: number): this {
    this.letterWidth = width;
    return super.size(width, height);
  }

  override special(payload: RenderPayload, fill: () => void): this {
    const clean = Object.entries(payload).map(([name, value]) => [
      name,
      typeof value === 'string' ? withoutCommands(value) : value,
    ]);
    return super.special(Object.fromEntries(clean), fill);
  }

  override text(text: string): this {
    return super.text(toPrintable(text));
  }

  override line(text = ''): this {
    for (const line of paperLines(text, this.room)) super.line(line);
    return this;
  }

  override separator(character = '-', count = this.room): this {
    return super.separator(character, count);
  }

  /** The right text always ends in the last column: beside the end of the left one, or below when there is no room. */
  override columns(left: string, right: string): this {
    const { room } = this;
    const lefts = paperLines(left, room);
    const rights = paperLines(right, room);
    const beside = `${lefts.at(-1)} ${rights[0]}`.length <= room;
    for (const line of beside ? lefts.slice(0, -1) : lefts) super.line(line);
    if (beside) super.columns(lefts.at(-1) ?? '', rights.shift() ?? '', room);
    for (const line of rights) super.line(line.padStart(room));
    return this;
  }

  /** "tall" is double height, "large" double width too; without either the size stays as it is. */
  boldLine(text: string, size?: 'tall' | 'large'): this {
    if (size === 'tall') this.doubleHeight(true);
    if (size === 'large') this.large(true);
    this.bold(true).line(text).bold(false);
    return size ? this.large(false) : this;
  }

  /** What is to be said of a line, below it. */
  note(text: string, look: { kitchen?: true } = {}): this {
    return this.special({ k: 'note', text, ...look }, () => this.line(`  ${text}`));
  }

  /** As large as it can be in one line. */
  headline(text: string): this {
    return this.boldLine(text, toPrintable(text).length > PRINT_COLUMNS / 2 ? 'tall' : 'large');
  }

  /** The label of this key with a colon, and its value at the right margin. */
  field(key: string, value: string): this {
    return this.columns(`${printText(key)}:`, value);
  }
}
