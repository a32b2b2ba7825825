/** The letters beyond ASCII that every receipt printer prints, with their place in code page 437. */
export const CODE_PAGE_437: Readonly<Record<string, number>> = {
  Ç: 0x80,
  ü: 0x81,
  é: 0x82,
  â: 0x83,
  ä: 0x84,
  à: 0x85,
  ç: 0x87,
  ê: 0x88,
  ë: 0x89,
  è: 0x8a,
  ï: 0x8b,
  î: 0x8c,
  ì: 0x8d,
  Ä: 0x8e,
  É: 0x90,
  ô: 0x93,
  ö: 0x94,
  ò: 0x95,
  û: 0x96,
  ù: 0x97,
  Ö: 0x99,
  Ü: 0x9a,
  á: 0xa0,
  ú: 0xa3,
  ß: 0xe1,
};

/** The way back, from bytes to letters. */
export const LETTERS_OF_437: ReadonlyMap<number, string> = new Map(
  Object.entries(CODE_PAGE_437).map(([letter, byte]) => [byte, letter]),
);
