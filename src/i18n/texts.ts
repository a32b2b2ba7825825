import { buildSettings } from '../platform/buildSettings.ts';
import de from './de.json' with { type: 'json' };

export type LanguageCode = 'de' | 'en' | 'fr' | 'it' | 'tr';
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

/**
 * The text in the language, else in German, else the key itself. Inserted values are never read again, nor set by `typeset`.
 */
export function getTranslation(
  language: LanguageCode,
  key: string,
  parameters?: TextParameters,
  typeset = (text: string) => text,
): string {
  const stored = typeset(tables[language]?.[key] || tables.de?.[key] || key);
  const text = stored.replace('%SERVICE_WEB%', buildSettings().webHost);
  if (!parameters) return text;
  return text.replace(placeholder, (whole, name: string) =>
    Object.hasOwn(parameters, name) ? String(parameters[name]) : whole,
  );
}
