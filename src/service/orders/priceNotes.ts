/**
 * What a booking writes behind the options of a line about its price, in the language of its register: "Rabatt -10%",
 * "Rabatt -CHF 2.50", "Gratis (Aktion Apéro)", "2x gratis (Aktion Apéro)".
 */
const PRICE_NOTES =
  /(?:(?:^|, )(?:(?:Rabatt|Discount|Rabais|Sconto|İndirim) -(?:CHF )?[\d.]+%?|(?:\d+x )?(?:gratis|free|offert|bedava) \((?:Aktion|promotion|promozione|kampanya) .*\)))+$/i;

/** The options of a booked line as they were chosen. */
export const withoutPriceNotes = (optionsText: string | null | undefined): string =>
  (optionsText ?? '').replace(PRICE_NOTES, '');
