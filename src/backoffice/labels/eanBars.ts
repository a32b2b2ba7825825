/** How each digit is drawn, a 1 for a dark module; in the right half dark and light change places. */
const DIGITS = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ');
/** Which digits of the left half are drawn mirrored and in negative: that says what the first one of 13 is. */
const MIRRORED = '000000 001011 001101 001110 010011 011001 011100 010101 010110 011010'.split(' ');

const negative = (modules: string): string => modules.replace(/./g, (module) => (module === '1' ? '0' : '1'));
const mirrored = (modules: string): string => [...negative(modules)].reverse().join('');

/** The code of 8 or 13 digits as it is printed: with the last one that the others ask for. */
export function withCheckDigit(digits: string): string {
  const others = digits.slice(0, -1);
  const sum = [...others].reverse().reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 1 : 3), 0);
  return others + ((10 - (sum % 10)) % 10);
}

/** The bars of such a code, a character for each module. */
export function eanBars(code: string): string {
  const half = code.length === 13 ? 6 : 4;
  const mirror = code.length === 13 ? (MIRRORED[Number(code[0])] ?? '') : '';
  const modules = [...code.slice(-2 * half)].map((digit) => DIGITS[Number(digit)] ?? '');
  const left = modules.slice(0, half).map((digit, at) => (mirror[at] === '1' ? mirrored(digit) : digit));
  return `101${left.join('')}01010${modules.slice(half).map(negative).join('')}101`;
}
