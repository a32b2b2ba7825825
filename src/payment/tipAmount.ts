/** A share of the sale, to the whole Rappen: a tip needs no coin of its own. */
export const tipShareCents = (settleTotalCents: number, percent: number): number =>
  Math.round((settleTotalCents * percent) / 100);
