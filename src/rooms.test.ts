import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

/** The rooms from the roof to the ground. What a file imports lies in its own room or in one below it. */
const ROOMS =
  'main gallery app settings selling orders backoffice support payment shifts tables tickets contacts loyalty printing ' +
  'customerDisplay cart shop terminals unsent session service ui i18n money platform assets';

const floorOf = (file: string): number => ROOMS.split(' ').indexOf(file.split(/[/.]/)[0] ?? '');

test('imports run from the roof to the ground', () => {
  const upward = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test)\.tsx?$/.test(file))
    .flatMap((file) =>
      [...readFileSync(join('src', file), 'utf8').matchAll(/\b(?:from|import) ?\(?'(\.[^']+)'/g)]
        .map(([, way = '']) => join(file, '..', way))
        .filter((target) => !target.startsWith('..') && floorOf(target) < floorOf(file))
        .map((target) => ({ file, imports: target })),
    );
  expect(upward).toEqual([]);
});
