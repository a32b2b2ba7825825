import { expect, test } from 'vitest';
import { textIn } from './bytes.ts';

test('a long text is read whole, also where a letter lies across two of its pieces', async () => {
  const text = `a${'ü'.repeat(300_000)}«€»🥐`;
  expect(await textIn(new Blob([text]))).toBe(text);
});
