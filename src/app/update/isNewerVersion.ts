const numbersOf = (version: string): number[] => version.split('.').map((part) => Number.parseInt(part, 10) || 0);

/** Compares dotted versions number by number: 3.31 is newer than 3.30, 3.4 is not. */
export function isNewerVersion(candidate: string, current: string): boolean {
  const [ours, theirs] = [numbersOf(current), numbersOf(candidate)];
  for (let place = 0; place < Math.max(ours.length, theirs.length); place += 1) {
    const difference = (theirs[place] ?? 0) - (ours[place] ?? 0);
    if (difference) return difference > 0;
  }
  return false;
}
