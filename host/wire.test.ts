/*
 * Sends a text of 1.2 million characters through serialize and back, and measures the buffers that
 * lie behind the results.
 */
import { expect, test } from 'vitest';
import { deserialize, serialize } from './wire.ts';

test('a long text leaves no room behind that the next message keeps', () => {
  const text = 'Zürich'.repeat(200_000);
  const long = serialize({ text });
  expect(long.buffer.byteLength).toBe(long.byteLength);
  expect(serialize('short').buffer.byteLength).toBeLessThan(100_000);
  expect(deserialize(long)).toEqual({ text });
});
