/** Made once: to make one takes a hundred times as long as to use it, and lists have many times in them. */
const clock = new Intl.DateTimeFormat('de-CH', { hour: '2-digit', minute: '2-digit' });

/** "09:05", as clocks show it in every language; nothing for what is no time. */
export function clockTime(time: Date | string | number | null | undefined): string {
  const date = new Date(time ?? '');
  return Number.isNaN(date.getTime()) ? '' : clock.format(date);
}
