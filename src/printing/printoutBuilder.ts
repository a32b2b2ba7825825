import { ESCPOSBuilder, PRINT_COLUMNS } from './escposBuilder.ts';
import { printText } from './printText.ts';

const withoutCommands = (text: string): string =>
  text.replace(/\p{Cc}/gu, (character) => (character === '\n' || character > '\x7f' ? character : ' '));

/** The builder of the layouts: a note, name or address can never command the printer, only end its line. */
export class PrintoutBuilder extends ESCPOSBuilder {
  override text(text: string): this {
    return super.text(withoutCommands(text));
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

  /** Like `columns`, but a price that finds no room in the line stands whole at the end of the next. */
  priced(text: string, price: string): this {
    const lines = Math.ceil((text.length + 1 + price.length) / PRINT_COLUMNS);
    return this.columns(text, price, lines * PRINT_COLUMNS);
  }
}
