import { joinBytes } from '../../platform/bytes.ts';
import { type DrawnRow, RENDER_WIDTH, type Side, sizeFor, tokenize } from './drawnRows.ts';

/** A stretch of a printout: commands that go to the printer as they are, or rows to draw. */
export type Segment = { kind: 'raw'; bytes: Uint8Array } | { kind: 'rows'; rows: DrawnRow[] };

/** Letters of one look. */
interface Run {
  s: string;
  bold: boolean;
  /** How many times as high and as wide a text printer would print them. */
  h: number;
  w: number;
}

const SIDES = ['left', 'center', 'right'] as const;
/** Fewer of them are a text. */
const RULE = /^(?:-{12,}|={12,})$/;
const BLANK_LINE = 1.17;

const sizeOf = ({ h, w }: Run): number => sizeFor(h, w);

/** One look gives a text with its columns, several give runs. */
function rowOf(runs: Run[], align: Side): DrawnRow | undefined {
  const text = runs.map(({ s }) => s).join('');
  const trimmed = text.replace(/^ +| +$/g, '');
  const reference = runs.find(({ s }) => s.trim());
  if (!reference) return undefined;
  if (RULE.test(trimmed)) return { t: 'rule', style: trimmed.startsWith('-') ? 'dash' : 'solid' };

  const { bold, h, w } = reference;
  if (runs.every((run) => !run.s.trim() || (run.bold === bold && run.h === h && run.w === w))) {
    const tokens = align === 'left' ? tokenize(text, w) : [{ s: trimmed, x: 0, ex: RENDER_WIDTH }];
    return { t: 'text', align, size: sizeOf(reference), bold, tokens };
  }
  const drawn = runs.map((run) => ({ s: run.s.replace(/ {2,}/g, ' '), size: sizeOf(run), bold: run.bold }));
  return { t: 'runs', align, runs: drawn.filter(({ s }) => s) };
}

/** Writes down what a text printer would print, as rows to draw and commands to pass on. */
export class RowCollector {
  /** How the next letters look: as in `Run`, and 0, 1 or 2 for left, center or right. */
  readonly style = { bold: false, h: 1, w: 1, side: 0 };

  private readonly segments: Segment[] = [];
  private rows: DrawnRow[] = [];
  private line: Run[] = [];
  private lineSide: Side = 'left';

  letter(letter: string): void {
    const { bold, h, w, side } = this.style;
    // A line stands where its first letter does.
    if (this.line.length === 0) this.lineSide = SIDES[side] ?? 'left';
    const last = this.line.at(-1);
    if (last && last.bold === bold && last.h === h && last.w === w) last.s += letter;
    else this.line.push({ s: letter, bold, h, w });
  }

  /** Ends the line, if there is one. */
  endLine(): boolean {
    const row = rowOf(this.line, this.lineSide);
    this.line = [];
    if (row) this.rows.push(row);
    return row !== undefined;
  }

  lineFeed(): void {
    if (!this.endLine())
      this.rows.push({ t: 'blank', h: Math.round(sizeFor(this.style.h, this.style.w) * BLANK_LINE) });
  }

  feed(dots: number): void {
    this.endLine();
    if (dots > 0) this.rows.push({ t: 'blank', h: dots });
  }

  add(rows: DrawnRow[]): void {
    this.endLine();
    this.rows.push(...rows);
  }

  /** Hands a command to the printer; whatever it prints stands where the text would. */
  pass(command: Uint8Array, aligned: boolean): void {
    this.endRows();
    const bytes = aligned ? joinBytes([Uint8Array.of(27, 97, this.style.side), command]) : command;
    const last = this.segments.at(-1);
    if (last?.kind === 'raw') last.bytes = joinBytes([last.bytes, bytes]);
    else this.segments.push({ kind: 'raw', bytes });
  }

  finish(): Segment[] {
    this.endRows();
    return this.segments;
  }

  private endRows(): void {
    this.endLine();
    if (this.rows.length > 0) this.segments.push({ kind: 'rows', rows: this.rows });
    this.rows = [];
  }
}
