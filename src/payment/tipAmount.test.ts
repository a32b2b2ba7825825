import { expect, test } from 'vitest';
import { tipShareCents } from './tipAmount.ts';

test('a share of the sale goes to the whole Rappen', () => {
  expect([tipShareCents(4735, 10), tipShareCents(1010, 15)]).toEqual([474, 152]);
});
