/** How letters look: their height in dots, and their weight. */
export interface Lettering {
  size: number;
  bold: boolean;
}

/** Answers how many dots a text takes. */
export type Measure = (text: string, lettering: Lettering) => number;

/** One line of a text that fits its place. */
export interface FittedLine {
  text: string;
  width: number;
  /** Below 1, its letters are narrower than usual. */
  stretch: number;
}

/** Narrower letters are hard to read. */
const NARROWEST = 0.8;

/** How high its letters can be when a text is not to be torn apart; never below the least size, nor above its own. */
export function sizeInOneLine(text: string, full: Lettering, room: number, measure: Measure, least: number): number {
  const width = measure(text, full) * NARROWEST;
  return width <= room ? full.size : Math.max(least, Math.floor((full.size * room) / width));
}

/** Sets the text in as many lines as it takes; none is wider than the room. */
export function fitText(text: string, lettering: Lettering, room: number, measure: Measure): FittedLine[] {
  const widthOf = (part: string) => measure(part, lettering);
  const set = (part: string): FittedLine => {
    const width = widthOf(part);
    return { text: part, width: Math.min(width, room), stretch: width > room ? room / width : 1 };
  };
  const isTooWide = (part: string) => widthOf(part) * NARROWEST > room;

  const whole = text.trim();
  if (!isTooWide(whole)) return [set(whole)];
  const lines: FittedLine[] = [];
  let line = '';
  const end = () => {
    if (line) lines.push(set(line));
    line = '';
  };
  for (const word of whole.split(/ +/)) {
    if (line && widthOf(`${line} ${word}`) > room) end();
    if (!isTooWide(word)) {
      line = line ? `${line} ${word}` : word;
      continue;
    }
    // No line has room for this word.
    end();
    for (const letter of word) {
      if (line && widthOf(line + letter) > room) end();
      line += letter;
    }
  }
  end();
  return lines;
}
