import { buildSettings } from '../platform/buildSettings.ts';
import de from './de.json' with { type: 'json' };

export type LanguageCode = 'de' | 'en' | 'fr' | 'it' | 'tr';
/** For what hands a key on: the compiler then names one without a text. */
export type TextKey = keyof typeof de;
export type TextParameters = Record<string, string | number>;

/** German comes with the register; each translation is a file of its own, fetched when its turn comes. */
const tables: Partial<Record<LanguageCode, Record<string, string>>> = { de };

const translations = {
  en: () => import('./en.json'),
  fr: () => import('./fr.json'),
  it: () => import('./it.json'),
  tr: () => import('./tr.json'),
};

/** Fetches the texts of a language, and tells whether they are new. Until then its screens are German. */
export async function loadTexts(language: LanguageCode): Promise<boolean> {
  if (language === 'de' || tables[language]) return false;
  const { default: table } = await translations[language]();
  tables[language] = table;
  return true;
}

// Outside a page nothing is saved by waiting: tests find every language at once.
if (import.meta.env.SSR) await Promise.all((['en', 'fr', 'it', 'tr'] as const).map(loadTexts));

const placeholder = /\{([A-Za-z_]\w*)\}/g;

/** What is counted, in the texts that count. */
const isOne = ({ count, n }: TextParameters): boolean => Number(count ?? n) === 1;

/**
 * The text in the language, else in German, else the key itself. Inserted values are never read again, nor set by `typeset`.
 * Where one is counted, a text beside it with "_one" at the end of its key takes its place.
 */
export function getTranslation(
  language: LanguageCode,
  key: string,
  parameters?: TextParameters,
  typeset = (text: string) => text,
): string {
  const textIn = (table: Record<string, string> = {}) =>
    (parameters && isOne(parameters) && table[`${key}_one`]) || table[key];
  const stored = typeset(textIn(tables[language]) || textIn(tables.de) || key);
  const text = stored.replace('%SERVICE_WEB%', buildSettings().webHost);
  if (!parameters) return text;
  return text.replace(placeholder, (whole, name: string) =>
    Object.hasOwn(parameters, name) ? String(parameters[name]) : whole,
  );
}
