/** So many months later. A day that the month lacks runs over into the next one. */
export function monthsAfter(time: number, months: number): string {
  const end = new Date(time);
  end.setMonth(end.getMonth() + months);
  return end.toISOString();
}
