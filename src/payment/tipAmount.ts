/** A typed tip in Rappen; a text that is no amount counts as none. */
export const tipCentsOf = (text: string): number =>
  Math.max(0, Math.round((Number.parseFloat(text.replace(',', '.')) || 0) * 100));

/** A share of the sale, to the whole Rappen: a tip needs no coin of its own. */
export const tipShareCents = (settleTotalCents: number, percent: number): number =>
  Math.round((settleTotalCents * percent) / 100);
