/*
 * Checks how phone numbers are brought into one form, how a contact is found by that form, and
 * which refusals of the service have a text.
 */
import { expect, test } from 'vitest';
import { contactErrorKey, findSamePhoneContact, looksLikePhone, normalizeContactPhone } from './contactPhone.ts';

// The limits are 8 and 15 digits after the plus: '123456' becomes +41123456 with exactly 8, while
// '12345' comes to 7 and is none.
test.each([
  ['079 123 45 67', '+41791234567'],
  ['+41 (0)79 123 45 67', '+41791234567'],
  ['0041 79 123 45 67', '+41791234567'],
  ['41 79 123 45 67', '+41791234567'],
  ['79 123 45 67', '+41791234567'],
  ['(079) 123-45-67', '+41791234567'],
  ['079/123.45.67', '+41791234567'],
  [791234567, '+41791234567'],
  ['+41 079 123 45 67', '+410791234567'],
  ['+39 347 118 22 60', '+393471182260'],
  ['0039 347 118 22 60', '+393471182260'],
  ['123456', '+41123456'],
  ['12345', null],
  [`+${'1'.repeat(15)}`, `+${'1'.repeat(15)}`],
  [`+${'1'.repeat(16)}`, null],
  ['079 123 45 67 intern 3', null],
  ['*31#0791234567', null],
  ['079+1234567', null],
  ['Nina Baumann', null],
  ['nina@example.ch', null],
  ['', null],
  ['   ', null],
  ['(0)', null],
  [undefined, null],
])('%j is the number %j', (typed, number) => {
  expect(normalizeContactPhone(typed)).toBe(number);
  // Both functions must agree on every row; the cast lets the rows that are not text through.
  expect(looksLikePhone(typed as string)).toBe(number !== null);
});

test('a contact is found by its number in any spelling; the one that was made comparable decides', () => {
  const contacts = [
    null,
    { id: 'moved', phone: '079 123 45 67', phoneE164: '+41445551234' },
    { id: 'first', phone: '0041 79 123 45 67' },
    { id: 'second', phoneE164: '+41791234567' },
  ];
  // 'moved' has the same number in phone, but its phoneE164 goes first and differs. 'first' and
  // 'second' both match, and the earlier one is taken.
  expect(findSamePhoneContact(contacts, '(079) 123 45 67')?.id).toBe('first');
  expect(findSamePhoneContact(contacts, '044 555 12 34')?.id).toBe('moved');
  for (const [list, phone] of [
    [contacts, 'Nina'],
    [contacts, '079 000 00 00'],
    ['none', '079 123 45 67'],
  ] as const)
    expect(findSamePhoneContact(list, phone)).toBeNull();
});

test('what the service refuses has a text, unless the register does not know the word', () => {
  expect(contactErrorKey('phone_already_exists')).toBe('contact_err_phone_exists');
  // 'toString' exists on every plain object, so a lookup that did not ask for own keys would find
  // a function here.
  for (const word of [undefined, 'toString', 'quota_exceeded']) expect(contactErrorKey(word)).toBeNull();
});
