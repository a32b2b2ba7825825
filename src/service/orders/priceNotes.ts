const DISCOUNT = String.raw`(Rabatt|Discount|Rabais|Sconto|İndirim) (-(?:CHF )?[\d.]+%?)`;

/**
 * What a booking writes behind the options of a line about its price, in the language of its register: "Rabatt -10%",
 * "Rabatt -CHF 2.50", "Gratis (Aktion Apéro)", "2x gratis (Aktion Apéro)".
 */
const PRICE_NOTES = new RegExp(
  String.raw`(?:(?:^|, )(?:${DISCOUNT}|(?:\d+x )?(?:gratis|free|offert|bedava) \((?:Aktion|promotion|promozione|kampanya) .*\)))+$`,
  'i',
);

const EACH_DISCOUNT = new RegExp(`(?<=^|, )${DISCOUNT}(?=$|, )`, 'gi');

/** The options of a booked line as they were chosen. */
export const withoutPriceNotes = (optionsText: string | null | undefined): string =>
  (optionsText ?? '').replace(PRICE_NOTES, '');

/** "Rabatt (-10%)": below a price that has it already, a bare amount would seem to come off once more. */
export const discountInBrackets = (optionsText: string): string => optionsText.replace(EACH_DISCOUNT, '$1 ($2)');
