import { LANGUAGES } from './languageStore.ts';
import { getTranslation } from './texts.ts';

/** A name that the service brings in one language, by the text that the register has for it; any other name as it is. */
export function knownName(name: string, keys: readonly string[], t: (key: string) => string): string {
  const known = keys.find((key) => LANGUAGES.some(({ code }) => getTranslation(code, key) === name));
  return known ? t(known) : name;
}
