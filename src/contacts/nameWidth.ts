/** How narrow a name is written, so that it stays whole: narrower from so many letters on, and once more. */
export function nameWidth(name: string, long: number, longer: number): 'long' | 'longer' | undefined {
  if (name.length >= longer) return 'longer';
  return name.length >= long ? 'long' : undefined;
}
