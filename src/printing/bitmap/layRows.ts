import { PRINT_COLUMNS } from '../escposBuilder.ts';
import { type DrawnRow, RENDER_WIDTH, type Side, type Token } from './drawnRows.ts';
import { type FittedLine, fitText, type Lettering, type Measure, sizeInOneLine } from './fitText.ts';

/** Something on the paper; `x` and `y` count from the top left corner of its block, `y` of a text to its ground line. */
export type Shape =
  | ({ does: 'text'; text: string; x: number; y: number; stretch: number; white?: boolean } & Lettering)
  | { does: 'box'; x: number; y: number; width: number; height: number; white?: boolean };

type Row<Kind extends DrawnRow['t']> = Extract<DrawnRow, { t: Kind }>;

/** A stretch of the paper from edge to edge. */
export interface Block {
  height: number;
  shapes: Shape[];
}

/** Blank dots between two texts in one line. */
const GAP = 12;
const COLUMN = RENDER_WIDTH / PRINT_COLUMNS;
const LINE_HEIGHT = 1.17;
/** Where letters stand, from the top of their line. */
const GROUND = 0.93;
/** How high digits and capitals are. */
const DIGIT_HEIGHT = 0.72;
const RULE_HEIGHT = 28;
const DASH = { length: 8, every: 14, thickness: 2 };
/** The order's and the pager's number stand in a box. */
const BOX = { margin: 6, padding: 12, border: 5 };

const lineHeight = ({ size }: Lettering): number => Math.round(size * LINE_HEIGHT);

/** A stretch of the paper's width. */
interface Place {
  from: number;
  to: number;
}

const PAPER: Place = { from: 0, to: RENDER_WIDTH };
/** How much of the free width is on the left of a text. */
const SHARES = { left: 0, center: 0.5, right: 1 };

/** Writes lines one below the other into a place. */
function write(lines: FittedLine[], side: Side, { from, to }: Place, lettering: Lettering, top = 0): Shape[] {
  return lines.map(({ text, width, stretch }, at) => ({
    does: 'text',
    text,
    x: Math.round(from + SHARES[side] * (to - from - width)),
    y: Math.round(top + at * lineHeight(lettering) + lettering.size * GROUND),
    stretch,
    ...lettering,
  }));
}

/** What begins no further in than this is a text below its label, also when it fills the line. */
const INDENT = 2.5 * COLUMN;

/** A text that ends at the edge keeps to it, and so does an amount to the end of its column. */
const isRightward = ({ s, x, ex }: Token): boolean =>
  x > INDENT && (ex >= RENDER_WIDTH || /^(?:CHF )?[-+]?[\d']+(?:[.,]\d+)?%?$/.test(s));

/** The texts of one line, each in its column; what is wider than its column wraps there. */
function layColumns(tokens: Token[], lettering: Lettering, measure: Measure): Block {
  // What stands between others is a column of a table: its heading ends where its amounts do.
  const rightward = tokens.map((token, at) => isRightward(token) || (at > 0 && at + 1 < tokens.length));
  const middleAfter = (at: number): number => {
    const [left, right] = tokens.slice(at, at + 2);
    if (!left || !right) return RENDER_WIDTH;
    const middle = (left.ex + right.x) / 2;
    if (!rightward[at + 1] || rightward[at]) return middle;
    // An amount stays in one piece: the text before it makes room, up to half of what both have.
    const amountStart = right.ex - measure(right.s, lettering) - GAP / 2;
    return Math.min(middle, Math.max(amountStart, (left.x + right.ex) / 2));
  };
  const texts = tokens.map((token, at) => {
    const [side, from, to] = rightward[at]
      ? (['right', at === 0 ? 0 : middleAfter(at - 1) + GAP / 2, token.ex] as const)
      : (['left', token.x, middleAfter(at) - (at + 1 < tokens.length ? GAP / 2 : 0)] as const);
    return { side, place: { from, to }, lines: fitText(token.s, lettering, to - from, measure) };
  });
  return {
    height: lineHeight(lettering) * Math.max(...texts.map(({ lines }) => lines.length)),
    shapes: texts.flatMap(({ side, place, lines }) => write(lines, side, place, lettering)),
  };
}

/** Where the paper ends, a text printer goes on in the next line. */
function breakColumns(tokens: Token[]): Token[][] {
  let line: Token[] = [];
  let lineStart = 0;
  const lines = [line];
  for (const { s, x, ex } of tokens) {
    const width = Math.max(ex - x, s.length * COLUMN);
    if (line.length > 0 && x - lineStart + width > RENDER_WIDTH + 1) {
      lineStart = x;
      line = [];
      lines.push(line);
    }
    line.push({ s, x: x - lineStart, ex: Math.min(RENDER_WIDTH, x - lineStart + width) });
  }
  return lines;
}

function layText({ align, tokens, ...lettering }: Row<'text'>, measure: Measure): Block[] {
  if (align === 'left') return breakColumns(tokens).map((line) => layColumns(line, lettering, measure));
  const lines = tokens.flatMap(({ s }) => fitText(s, lettering, RENDER_WIDTH, measure));
  return [{ height: lineHeight(lettering) * lines.length, shapes: write(lines, align, PAPER, lettering) }];
}

/** Words of several looks, one after the other on one ground line. */
function layRuns({ align, runs }: Row<'runs'>, measure: Measure): Block[] {
  const words = runs.flatMap(({ s, ...lettering }) =>
    (s.match(/ ?[^ ]+| $/g) ?? []).flatMap((text) => {
      const width = measure(text, lettering);
      const parts =
        width > RENDER_WIDTH ? fitText(text, lettering, RENDER_WIDTH, measure) : [{ text, width, stretch: 1 }];
      return parts.map((part) => ({ ...part, lettering }));
    }),
  );
  const widthOf = (line: typeof words) => line.reduce((sum, { width }) => sum + width, 0);
  let line: typeof words = [];
  const lines = [line];
  for (const word of words) {
    if (line.length > 0 && widthOf(line) + word.width > RENDER_WIDTH) {
      line = [];
      lines.push(line);
    }
    const text = line.length > 0 ? word.text : word.text.trimStart();
    line.push({ ...word, text, width: word.width - measure(' ', word.lettering) * (word.text.length - text.length) });
  }
  return lines.map((words) => {
    const size = Math.max(...words.map(({ lettering }) => lettering.size));
    let right = SHARES[align] * (RENDER_WIDTH - widthOf(words));
    const shapes = words.map(({ text, width, stretch, lettering }): Shape => {
      const x = right;
      right += width;
      return { does: 'text', text, x, y: Math.round(size * GROUND), stretch, ...lettering };
    });
    return { height: Math.round(size * LINE_HEIGHT), shapes };
  });
}

/** A product and its price, which stands beside the end of a long name, or below when that takes fewer lines. */
function layCols({ left, right, indent, ...lettering }: Row<'cols'>, measure: Measure): Block[] {
  const prices = right.trim() ? fitText(right, lettering, RENDER_WIDTH / 2, measure) : [];
  const taken = Math.max(0, ...prices.map(({ width }) => width + GAP));
  const room = RENDER_WIDTH - indent;
  const whole = fitText(left, lettering, room, measure);
  const beside = (whole.at(-1)?.width ?? 0) <= room - taken;
  const narrow = fitText(left, lettering, room - taken, measure);
  const [names, priceLine] =
    beside || whole.length < narrow.length - 1 ? [whole, whole.length - (beside ? 1 : 0)] : [narrow, narrow.length - 1];
  const line = lineHeight(lettering);
  return [
    {
      height: Math.max(names.length, priceLine + prices.length) * line,
      shapes: [
        ...write(names, 'left', { from: indent, to: RENDER_WIDTH }, lettering),
        ...write(prices, 'right', PAPER, lettering, priceLine * line),
      ],
    },
  ];
}

/** A number that is read from afar, in a box: beside its label when there is room, else below it. */
function layBox(
  label: string,
  value: string,
  labelSize: number,
  fullSize: number,
  isFilled: boolean,
  measure: Measure,
): Block[] {
  const { margin, padding, border } = BOX;
  const inner = { from: border + padding, to: RENDER_WIDTH - border - padding };
  const room = inner.to - inner.from;
  const small = { size: labelSize, bold: true };
  const size = sizeInOneLine(value, { size: fullSize, bold: true }, room, measure, labelSize);
  const big = { size, bold: true };
  const top = margin + border + padding;

  const labelWidth = label ? measure(label, small) + 2 * GAP : 0;
  const isBeside = labelWidth + measure(value, big) <= room;
  const labels = label ? fitText(label, small, room, measure) : [];
  const values = fitText(value, big, room, measure);
  const labelHeight = isBeside ? 0 : labels.length * lineHeight(small);
  // Capitals and digits have nothing below their ground line, so the box ends closer to it.
  const height = labelHeight + (values.length - 1) * lineHeight(big) + Math.round(size * DIGIT_HEIGHT);
  const lift = Math.round(size * (GROUND - DIGIT_HEIGHT));
  const texts = isBeside
    ? [
        ...write(labels, 'left', inner, small, top + size * DIGIT_HEIGHT - labelSize * GROUND),
        ...write(values, 'right', inner, big, top - lift),
      ]
    : [
        ...write(labels, 'center', inner, small, top - lift / 2),
        ...write(values, 'center', inner, big, top + labelHeight - lift),
      ];

  const outer = { x: 0, y: margin, width: RENDER_WIDTH, height: height + 2 * (border + padding) };
  const inside = {
    x: border,
    y: margin + border,
    width: RENDER_WIDTH - 2 * border,
    height: height + 2 * padding,
  };
  return [
    {
      height: outer.height + 2 * margin,
      shapes: [
        { does: 'box', ...outer },
        ...(isFilled ? [] : [{ does: 'box' as const, ...inside, white: true }]),
        ...texts.map((text) => ({ ...text, white: isFilled })),
      ],
    },
  ];
}

function layRule(style: 'dash' | 'solid'): Block[] {
  const { length, every, thickness } = DASH;
  const y = RULE_HEIGHT / 2 - 1;
  const dashes =
    style === 'solid'
      ? [{ x: 0, width: RENDER_WIDTH, height: thickness + 1 }]
      : Array.from({ length: Math.ceil(RENDER_WIDTH / every) }, (_, at) => ({
          x: at * every,
          width: length,
          height: thickness,
        }));
  return [{ height: RULE_HEIGHT, shapes: dashes.map((dash) => ({ does: 'box', y, ...dash })) }];
}

/** Finds a place for everything in a row; nothing is cut off, and nothing lies on something else. */
export function layRow(row: DrawnRow, measure: Measure): Block[] {
  switch (row.t) {
    case 'text':
      return layText(row, measure);
    case 'runs':
      return layRuns(row, measure);
    case 'rule':
      return layRule(row.style);
    case 'blank':
      return [{ height: row.h, shapes: [] }];
    case 'cols':
      return layCols(row, measure);
    case 'bar':
      return layBox(row.label, row.no, row.labelSize, row.size, true, measure);
    case 'frame':
      return layBox(row.label, row.value, row.labelSize, row.size, false, measure);
    default:
      return [];
  }
}
