import { expect, test } from 'vitest';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { ApiFailure } from './apiFailure.ts';
import { failureText } from './refusalText.ts';

const refused = (status: number, error?: string) =>
  new ApiFailure('Request failed', { response: { status, statusText: '', headers: {}, data: { error } } });

test.each([
  ['a sentence of the service', refused(400, 'Der PIN braucht vier Ziffern.'), 'Der PIN braucht vier Ziffern.'],
  ['a code with a text', refused(423, 'register_locked'), 'Kasse ist gesperrt'],
  ['any other code', refused(500, 'internal_error'), 'Drucken fehlgeschlagen. Bitte nochmals versuchen.'],
  ['no word at all', refused(500), 'Drucken fehlgeschlagen. Bitte nochmals versuchen.'],
  [
    'no answer',
    new ApiFailure('Network Error', { code: 'ERR_NETWORK' }),
    'Keine Internetverbindung. Bitte prüfen Sie die Verbindung.',
  ],
])('staff read what happened and what to do: %s', (_name, error, text) => {
  expect(failureText(error, 'print_failed')).toBe(text);
});

test('a wrong PIN is told in the language of the screen', () => {
  useLanguageStore.getState().setLanguage('fr');
  expect(failureText(refused(401, 'PIN ungültig'))).toBe('PIN invalide');
});
