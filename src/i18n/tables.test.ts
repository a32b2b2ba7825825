import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import de from './de.json' with { type: 'json' };
import en from './en.json' with { type: 'json' };
import fr from './fr.json' with { type: 'json' };
import it from './it.json' with { type: 'json' };
import tr from './tr.json' with { type: 'json' };

type Table = Record<string, string>;

const german: Table = de;
const translations: Record<string, Table> = { en, fr, it, tr };

/** What a translation must hold as often and in the same order as the German text. */
const fixedParts = {
  placeholders: /\{\w+\}|%SERVICE_WEB%/g,
  'line breaks': /\n+/g,
};

/** What is wrong in a table, one line for each fault, beginning with the key. */
function faultsOf(table: Table): string[] {
  const missing = Object.keys(german).filter((key) => !(key in table));
  return [
    ...missing.map((key) => `${key}: missing`),
    ...Object.entries(table).flatMap(([key, text]) => {
      const original = german[key];
      if (original === undefined) return `${key}: not in the German table`;
      if (!text) return `${key}: empty`;
      const faults = text === text.trim() ? [] : [`${key}: blank at an end`];
      for (const [name, pattern] of Object.entries(fixedParts)) {
        const [wanted, found] = [original, text].map((from) => JSON.stringify(from.match(pattern) ?? []));
        if (found !== wanted) faults.push(`${key}: ${name} ${found} instead of ${wanted}`);
      }
      return faults;
    }),
  ];
}

test('every table has every text, and each fits the German one', () => {
  const faults = Object.entries({ de, ...translations }).map(([language, table]) => [language, faultsOf(table)]);
  expect(Object.fromEntries(faults)).toEqual({ de: [], en: [], fr: [], it: [], tr: [] });
});

test('a message names a button as the button is labelled', () => {
  const free = ['update_install_perm_msg']; // it names a switch of the device
  const faults = Object.entries(translations).flatMap(([language, table]) =>
    Object.entries(german).flatMap(([key, text]) => {
      const message = table[key];
      if (!message || free.includes(key)) return [];
      return [...text.matchAll(/«(.+?)»/g)].flatMap(([quoted, name]) => {
        const labels = Object.keys(german).flatMap((label) => (german[label] === name && table[label]) || []);
        return labels.length && !labels.some((label) => message.includes(label))
          ? `${language} ${key}: ${quoted} is labelled ${labels.join(' or ')}`
          : [];
      });
    }),
  );
  expect(faults).toEqual([]);
});

test('the register asks for no text that is not there', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /\.tsx?$/.test(file));
  // Other functions called "text" take the name of a field, which has no underscore.
  const calls = /\b(?:t|tPrint|printText|refuse|tellError|text(?=\(\s*'\w+_))\(\s*'(\w+)'/g;
  const asked = files.flatMap((file) =>
    [...readFileSync(`src/${file}`, 'utf8').matchAll(calls)].map(([, key = '']) => ({ file, key })),
  );
  expect(asked.length).toBeGreaterThan(100);
  expect(asked.filter(({ key }) => !(key in german))).toEqual([]);
});

test('earlier sales of a card top-up are known by the name that they were given', () => {
  expect([german, en, fr, it, tr].map((table) => (table as Table).ccb_topup_line)).toEqual([
    'Kundenkarte aufladen',
    'Top up customer card',
    'Recharge carte client',
    'Ricarica carta cliente',
    'Müşteri kartı yükleme',
  ]);
});
