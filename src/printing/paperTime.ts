const LF = 10;
const ESC = 27;
const GS = 29;

const LINE_DOTS = 30;
/** The slowest printers bring out 10 cm a second. */
const MS_PER_DOT = 1.25;
const CUT_MS = 500;

/** So long a slow printer takes to bring out what these bytes print: more than most need, never much less. */
export function paperMs(bytes: Uint8Array): number {
  const number = (at: number) => (bytes[at] ?? 0) + 256 * (bytes[at + 1] ?? 0);
  let height = 1;
  let dots = 0;
  let cuts = 0;
  for (let at = 0; at < bytes.length; at++) {
    const lead = bytes[at];
    if (lead === LF) dots += LINE_DOTS * height;
    if (lead !== ESC && lead !== GS) continue;
    const value = bytes[at + 2] ?? 0;
    const command = (lead === ESC ? 'ESC ' : 'GS ') + String.fromCharCode(bytes[at + 1] ?? 0);
    if (command === 'ESC !') height = value & 16 ? 2 : 1;
    else if (command === 'GS !') height = (value & 7) + 1;
    else if (command === 'ESC d') dots += LINE_DOTS * value;
    else if (command === 'GS V') cuts++;
    else if (command === 'GS v') {
      const rows = number(at + 6);
      dots += rows;
      at += 7 + number(at + 4) * rows;
    }
  }
  return dots * MS_PER_DOT + cuts * CUT_MS;
}
