/*
 * Checks how lines from a voice modem are sorted into rings, answers and callers, and which
 * country code follows from the mode and from finished calls. A small builder makes exchange
 * messages with a correct length and check sum, so that the tables can break one property at a
 * time. The functions under test keep no state, so the cases need no order.
 */
import { expect, test } from 'vitest';
import {
  classifyModemLine,
  decideAfterCall,
  GCI_BELL,
  GCI_ETSI,
  gciForMode,
  type MethodState,
} from './callerIdLine.ts';

const bytesOf = (text: string) => [...text].map((letter) => letter.charCodeAt(0));

/** A message of the exchange, with its length and check sum. */
function message(type: number, ...content: (number | string)[]): string {
  // Numbers stand for single bytes and strings for their character codes, so the length counts
  // bytes after flattening, not arguments.
  const inside = content.flatMap((part) => (typeof part === 'string' ? bytesOf(part) : part));
  const bytes = [type, inside.length, ...inside];
  const sum = bytes.reduce((total, byte) => total + byte, 0);
  // The last byte brings the sum of all bytes to a multiple of 256. For `single` the others add up
  // to 947, which leaves 179, so the last is 77 or "4d". The outer remainder turns 256 into 0
  // where the sum is a multiple already.
  return [...bytes, (256 - (sum % 256)) % 256].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

const AT = '12241842';
const single = message(0x04, AT, '0794123308');
const withheld = { number: '', withheld: true };

test.each([
  [' ring ', 'ring'],
  ['Ok', 'ok'],
  ['ERROR\r', 'error'],
  ['NO CARRIER', 'other'],
  ['DATE = 1224', 'other'],
  ['NMBR =', 'other'],
  ['constructor', 'other'],
  ['12345678', 'other'],
  ['', 'other'],
])('%j is %s', (line, kind) => expect(classifyModemLine(line)).toMatchObject({ kind }));

// A number needs three digits in a row, so "07-94-12" counts as withheld. In the last row the
// later number replaces the first, and the lone 9 is ignored, because a parameter takes at least a
// type and a length.
test.each([
  ['NMBR = 0794123308', { number: '0794123308', withheld: false }],
  ['nmbr=+41 79 412 33 08', { number: '+41794123308', withheld: false }],
  ['NMBR = P', withheld],
  ['NMBR = O', withheld],
  ['NMBR = 12', withheld],
  ['NMBR = 07-94-12', withheld],
  [single, { number: '0794123308', withheld: false, dateTime: AT }],
  [single.toUpperCase().replace(/../g, '$& '), { number: '0794123308', withheld: false, dateTime: AT }],
  [message(0x04, AT, 'P'), { ...withheld, dateTime: AT }],
  [
    message(0x80, 1, 8, AT, 2, 10, '0794123308', 7, 5, 'Meier'),
    { number: '0794123308', withheld: false, dateTime: AT, name: 'Meier' },
  ],
  [message(0x80, 1, 8, AT, 4, 1, 'P', 7, 1, 'O'), { ...withheld, dateTime: AT }],
  [message(0x80, 2, 3, '111', 2, 3, '222', 9), { number: '222', withheld: false }],
])('%s names the caller', (line, cid) => expect(classifyModemLine(line)).toEqual({ kind: 'cid', cid }));

// Most rows fail on the length or the sum. The added "00" leaves the sum as it was, so the length
// alone gives it away.
test.each([
  ['a wrong check sum', single.replace(/.$/, (digit) => (digit === '0' ? '1' : '0'))],
  ['half a byte', single.slice(0, -1)],
  ['a byte too few', single.slice(0, -2)],
  ['a byte too many', `${single}00`],
  ['no number after the date', message(0x04, AT)],
  ['a parameter that is longer than the message', message(0x80, 1, 8, AT, 2, 10, '079')],
  ['another kind of message', message(0x06, AT, '0794123308')],
])('%s makes a message unreadable', (_, line) => expect(classifyModemLine(line).kind).toBe('other'));

const automatic: MethodState = { mode: 'auto', gci: GCI_BELL, learned: false };
const stays = { switchTo: null, learn: false };

// Only a search without a caller and with at least two rings switches the code.
test.each([
  [automatic, 2, false, { switchTo: GCI_ETSI, learn: false }],
  [{ ...automatic, gci: GCI_ETSI }, 5, false, { switchTo: GCI_BELL, learn: false }],
  [{ ...automatic, gci: null }, 2, false, { switchTo: GCI_BELL, learn: false }],
  [automatic, 1, false, stays],
  [automatic, 1, true, { switchTo: null, learn: true }],
  [{ ...automatic, learned: true }, 4, false, stays],
  [{ ...automatic, learned: true }, 4, true, stays],
  [{ ...automatic, mode: 'bell' as const }, 4, false, stays],
  [{ ...automatic, mode: 'etsi' as const }, 4, true, stays],
])('after a call: %j, %i rings, caller %s', (method, rings, cid, decision) =>
  expect(decideAfterCall(method, { rings, cid })).toEqual(decision),
);

test('the mode and what was learned choose the country code', () => {
  const codes = [
    ['bell', GCI_ETSI],
    ['etsi', null],
    ['auto', null],
    ['auto', GCI_ETSI],
    ['auto', '00'],
  ] as const;
  expect(codes.map(([mode, learned]) => gciForMode(mode, learned))).toEqual([
    GCI_BELL,
    GCI_ETSI,
    GCI_BELL,
    GCI_ETSI,
    GCI_BELL,
  ]);
});
