import type { PrinterCommand } from './escpos.ts';

export const COLUMNS = 42;

/** A piece of paper that came out of the printer. */
export interface Sheet {
  /** Its texts, for those who read no pictures. */
  lines: string[];
  /** From top to bottom. */
  bands: Band[];
}

/** Letters of one look. */
export interface Run {
  text: string;
  bold: boolean;
  /** How many times the dots are enlarged. */
  width: number;
  height: number;
}

/** A stretch of the paper from top to bottom: a line of letters, which may be empty, or something drawn. */
export interface Band {
  side: 'left' | 'center' | 'right';
  shows: Run[] | Extract<PrinterCommand, { does: 'image' | 'qrCode' | 'barcode' }>;
}

/** The strip of paper behind the print head. */
export class Paper {
  private bands: Band[] = [];
  private lines: string[] = [];
  private runs: Run[] = [];
  private side: Band['side'] = 'left';
  private style = { bold: false, width: 1, height: 1 };

  /** Prints one command; a cut gives the sheet. */
  print(command: PrinterCommand): Sheet | undefined {
    switch (command.does) {
      case 'reset':
        this.side = 'left';
        this.style = { bold: false, width: 1, height: 1 };
        break;
      case 'align':
        this.side = command.side;
        break;
      case 'bold':
        this.style.bold = command.on;
        break;
      case 'enlarge':
        Object.assign(this.style, { width: command.width, height: command.height });
        break;
      case 'print':
        for (const letter of command.text) this.add(letter);
        break;
      case 'newLine':
        this.endLine();
        break;
      case 'feed':
        if (this.runs.length > 0) this.endLine();
        for (let line = 0; line < command.lines; line++) this.endLine();
        break;
      case 'image':
        this.place('[Bild]', command);
        break;
      case 'qrCode':
        this.place(`[QR ${command.text}]`, command);
        break;
      case 'barcode':
        this.place(`[Strichcode ${command.text}]`, command);
        break;
      case 'cut':
        return this.cut();
    }
    return undefined;
  }

  /** A letter that finds no room begins the next line. */
  private add(letter: string): void {
    const used = this.runs.reduce((sum, { text, width }) => sum + text.length * width, 0);
    if (used + this.style.width > COLUMNS) this.endLine();
    const last = this.runs.at(-1);
    const { bold, width, height } = this.style;
    if (last && last.bold === bold && last.width === width && last.height === height) last.text += letter;
    else this.runs.push({ ...this.style, text: letter });
  }

  private endLine(): void {
    const { runs } = this;
    this.runs = [];
    this.place(runs.map(({ text }) => text).join(''), runs);
  }

  private place(text: string, shows: Band['shows']): void {
    this.bands.push({ side: this.side, shows });
    this.lines.push(text);
  }

  private cut(): Sheet {
    const { bands, lines } = this;
    this.bands = [];
    this.lines = [];
    return { lines, bands };
  }
}
