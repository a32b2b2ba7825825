type Absent = null | undefined;

/** Whether two records agree in these fields; absent and null are alike, for the records and for their fields. */
export function sameFields<Fields extends object>(
  one: Fields | Absent,
  other: Fields | Absent,
  keys: readonly (keyof Fields)[],
): boolean {
  if (one === other || !one || !other) return (one ?? null) === (other ?? null);
  return keys.every((key) => (one[key] ?? null) === (other[key] ?? null));
}
