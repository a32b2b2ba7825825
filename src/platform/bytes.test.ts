import { expect, test } from 'vitest';
import { textIn } from './bytes.ts';

test('a long text is read whole, also where a letter lies across two of its pieces', () => {
  const text = `a${'ü'.repeat(70_000)}«€»🥐`;
  expect(textIn(new TextEncoder().encode(text).buffer)).toBe(text);
});
