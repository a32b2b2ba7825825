import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

/** The rooms from the roof to the ground, as the README lists them: the first column of its first table. */
const [list = ''] = readFileSync('src/README.md', 'utf8').split('## Where new things go');
const ROOMS = [...list.matchAll(/^\| (`.+?) \|/gm)].flatMap(([, names = '']) => names.replaceAll('`', '').split(', '));

const floorOf = (file: string): number => ROOMS.indexOf(file.split(/[/.]/)[0] ?? '');

test('every room is on the list', () => {
  const rooms = readdirSync('src').map((name) => name.split('.')[0] ?? '');
  expect(ROOMS.toSorted()).toEqual([...new Set(rooms)].filter((room) => !/^(README|rooms)$/.test(room)).toSorted());
});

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
