/** How wide a text is with the narrowest letters of the font and with its usual ones, in the size of its letters. */
export interface TextWidth {
  narrowest: number;
  usual: number;
}

/** Widths of letters in per cent of the usual one. */
const NARROWEST = 62.5;
const USUAL = 100;
/** Down to here a long word is easy to read; one that would get narrower takes two lines. */
const EASY = 80;

/** Unseen unless the line ends there. */
const HYPHEN = '\u00ad';
/** Last parts of long German words, which not every browser knows how to break. */
const LAST_PART =
  /(?<=\p{L}{4})(?:armband|brezel|brot|brötli|gipfel|gutschein|karte|kette|knöpfe|kuchen|platte|ring|saft|salat|schnitte|schokolade|schorle|suppe|teller|ticket|torte|uhr|wasser|wein|wurst)(?!\p{L})/gu;

export interface Place {
  /** Length of a line, in the size of the letters. */
  room: number;
  /** A text of several words takes one line while its letters are this wide; absent where there is no second line. */
  oneLineFrom?: number;
  widest: number;
  /** The least size of the letters, in the one that they begin with. */
  smallest: number;
}

export interface Fit {
  text: string;
  stretch: number;
  size: number;
}

/** What stands on the two lines of a text, for each place where it may break. */
const onTwoLines = (text: string): string[][] =>
  [...text.matchAll(/[ \u00ad]/g)].map(({ 0: sign, index }) => [
    text.slice(0, index) + (sign === HYPHEN ? '-' : ''),
    text.slice(index + 1),
  ]);

/** Makes the letters of a text as wide as there is room. They get narrower before they get smaller. */
export function fitText(
  text: string,
  { room, oneLineFrom, widest, smallest }: Place,
  widthOf: (line: string) => TextWidth,
): Fit {
  /** The widest letters with which all these lines fit, however narrow that is. */
  const stretchOf = (lines: string[]): number =>
    Math.min(
      ...lines.map((line) => {
        const { narrowest, usual } = widthOf(line.replaceAll(HYPHEN, ''));
        return NARROWEST + ((room - narrowest) / (usual - narrowest)) * (USUAL - NARROWEST);
      }),
    );
  const widestOf = (ways: string[][]): number => Math.min(widest, Math.max(...ways.map(stretchOf)));

  const oneLine = widestOf([[text]]);
  if (oneLineFrom === undefined || oneLine >= Math.min(widest, oneLineFrom)) return sized(text, oneLine, [[text]]);
  const ways = [[text], ...onTwoLines(text)];
  const whole = widestOf(ways);
  if (whole >= Math.min(widest, EASY)) return sized(text, whole, ways);
  const parted = text.replace(LAST_PART, `${HYPHEN}$&`);
  const partedWays = [[text], ...onTwoLines(parted)];
  return sized(parted, widestOf(partedWays), partedWays);

  function sized(written: string, stretch: number, ways: string[][]): Fit {
    if (stretch >= NARROWEST) return { text: written, stretch, size: 1 };
    const sizeOf = (lines: string[]) => room / Math.max(...lines.map((line) => widthOf(line).narrowest));
    const size = Math.max(...ways.map(sizeOf));
    // Where not all of it has room, its words still do.
    const least = size < smallest ? Math.max(smallest, Math.min(1, sizeOf(written.split(/[ \u00ad]/)))) : size;
    return { text: written, stretch: NARROWEST, size: least };
  }
}
