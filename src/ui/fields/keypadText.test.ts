/*
 * Types key sequences one by one into an empty text and checks what the two typing functions
 * leave.
 */
import { expect, test } from 'vitest';
import { typeInField, typeOnKeypad } from './keypadText.ts';

test.each([
  ['05', false, '5'],
  ['.555', false, '0.55'],
  ['12.3.', false, '12.3'],
  ['00.5', false, '0.5'],
  ['1234567.891', false, '1234567.89'],
  ['012', true, '012'],
  ['00000', true, '00000'],
])('the keys %s (whole number: %s) type "%s"', (keys, integerOnly, text) => {
  expect([...keys].reduce((typed, key) => typeOnKeypad(typed, key, integerOnly), '')).toBe(text);
});

// Unlike above, decimals are not cut at two, and a point is dropped only right after another, so
// "168..1" becomes "168.1".
test.each([
  ['0.3475', false, '0.3475'],
  ['192.168..1.20', false, '192.168.1.20'],
  ['.5', false, '0.5'],
  ['05', false, '5'],
  ['0123', true, '0123'],
])('in a field, the keys %s (whole number: %s) type "%s"', (keys, integerOnly, text) => {
  expect([...keys].reduce((typed, key) => typeInField(typed, key, integerOnly), '')).toBe(text);
});
