import { buildSettings } from '../platform/buildSettings.ts';
import de from './de.json' with { type: 'json' };
import en from './en.json' with { type: 'json' };
import fr from './fr.json' with { type: 'json' };
import it from './it.json' with { type: 'json' };
import tr from './tr.json' with { type: 'json' };

export type LanguageCode = 'de' | 'en' | 'fr' | 'it' | 'tr';
export type TextParameters = Record<string, string | number>;

const tables: Record<LanguageCode, Record<string, string>> = { de, en, fr, it, tr };

const placeholder = /\{([A-Za-z_]\w*)\}/g;

/** The text in the language, else in German, else the key itself. Inserted values are never read again. */
export function getTranslation(language: LanguageCode, key: string, parameters?: TextParameters): string {
  const text = (tables[language]?.[key] || tables.de[key] || key).replace('%SERVICE_WEB%', buildSettings().webHost);
  if (!parameters) return text;
  return text.replace(placeholder, (whole, name: string) =>
    Object.hasOwn(parameters, name) ? String(parameters[name]) : whole,
  );
}
