/*
 * Pins down the initials and colours that names get, odd spacing and emoji included.
 */
import { expect, test } from 'vitest';
import { avatarColour, initials } from './avatarLook.ts';

test.each([
  ['  theke   früh dienst ', 'TF'],
  ['Backstube', 'B'],
  ['👩‍🍳 Team', '👩T'],
  ['   ', '?'],
])('initials of "%s"', (name, letters) => {
  expect(initials(name)).toBe(letters);
});

test('each name has one colour', () => {
  // 'A' is 65, and 65 % 8 is 1; 'H' is 72, which gives 0, as the empty name does.
  expect(['', 'Anna', 'Hans'].map(avatarColour)).toEqual(['#EF4444', '#F59E0B', '#EF4444']);
});
