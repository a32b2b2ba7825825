import { expect, test } from 'vitest';
import { LANGUAGES, useLanguageStore } from './languageStore.ts';
import { shortDay } from './shortDay.ts';

test('the weekday is in the language of the screen, the numbers are Swiss in each', () => {
  const days = LANGUAGES.map(({ code }) => {
    useLanguageStore.setState({ language: code });
    return shortDay(new Date('2027-01-02T12:00:00'));
  });
  useLanguageStore.setState(useLanguageStore.getInitialState());
  expect(days).toEqual(['Sa., 02.01.', 'sam., 02.01.', 'sab., 02.01.', 'Sat., 02.01.', 'Cmt., 02.01.']);
});
