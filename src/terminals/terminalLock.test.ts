import { expect, test } from 'vitest';
import { acquireTerminalLock, isCardPaymentActive } from './terminalLock.ts';

test('a release ends its own lock only, however often it is called', () => {
  const first = acquireTerminalLock('nexi');
  first();
  const second = acquireTerminalLock('sumup');
  first();
  expect(isCardPaymentActive()).toBe(true);
  second();
  expect(isCardPaymentActive()).toBe(false);
});
