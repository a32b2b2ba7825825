/** "09:05", as clocks show it in every language; nothing for what is no time. */
export function clockTime(time: Date | string | number | null | undefined): string {
  const date = new Date(time ?? '');
  return Number.isNaN(date.getTime()) ? '' : date.toLocaleTimeString('de-CH', { hour: '2-digit', minute: '2-digit' });
}
