/** The check digit that every card number has. */
function isCardNumber(digits: string): boolean {
  if (digits.length < 13 || digits.length > 19) return false;
  let sum = 0;
  for (let place = 0; place < digits.length; place++) {
    const digit = Number(digits.at(-1 - place));
    const doubled = place % 2 ? digit * 2 : digit;
    sum += doubled > 9 ? doubled - 9 : doubled;
  }
  return sum % 10 === 0;
}

/** Leaves the last four digits. */
const mask = (text: string): string => text.replace(/\d(?=(?:\D*\d){4})/g, '*');

/** A message of the terminal as it may be stored: no card number in it has more than its last four digits. */
export const withoutCardNumbers = (message: string): string =>
  message
    .replace(/(<CardPAN[^>]*>)([^<]*)/g, (_, tag: string, number: string) => tag + mask(number))
    .replace(
      /\b((?:CardPAN|MaskedCardNumber)\s*=\s*")([^"]*)/g,
      (_, name: string, number: string) => name + mask(number),
    )
    .replace(/(?<!\d)\d(?:[ -]?\d){12,18}(?!\d)/g, (number) =>
      isCardNumber(number.replace(/\D/g, '')) ? mask(number) : number,
    );
