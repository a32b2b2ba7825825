import type { CartLine } from './cartLine.ts';

let last = 0;

/** Gives a key to each line that has none of its own yet; the same list when all have. */
export function withLineKeys(lines: CartLine[]): CartLine[] {
  const taken = new Set<number>();
  const keyed = lines.map((line) => {
    const isOwn = line.key !== undefined && !taken.has(line.key);
    const own = isOwn ? line : { ...line, key: ++last };
    taken.add(own.key as number);
    return own;
  });
  return keyed.some((line, index) => line !== lines[index]) ? keyed : lines;
}
