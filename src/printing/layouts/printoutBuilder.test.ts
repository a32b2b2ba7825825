/*
 * Compares the bytes of single `PrintoutBuilder` calls, made readable, with the expected letters
 * and commands. The cases cover replaced letters and line breaks on paper of 42 columns.
 */
import { beforeEach, expect, test } from 'vitest';
import { readable, setShop } from '../../../fixtures/paper.ts';
import { PrintoutBuilder } from './printoutBuilder.ts';

beforeEach(() => setShop('de'));

// "Käse… " and 36 letters are 42, but "..." makes them 44, so the line breaks. At double width 21
// columns are left: "Küche im Erdgeschoss" takes 20 and "links" moves down.
test.each<[string, PrintoutBuilder, (paper: PrintoutBuilder) => unknown, string]>([
  [
    'letters that every printer has',
    new PrintoutBuilder(),
    (paper) => paper.line("L'Hôpital «Œuvre»…"),
    'L\'Hôpital "OEuvre"...\n',
  ],
  [
    'a text that grows on paper',
    new PrintoutBuilder(),
    (paper) => paper.line(`Käse… ${'x'.repeat(36)}`),
    `Käse...\n${'x'.repeat(36)}\n`,
  ],
  [
    'double width has half the columns',
    new PrintoutBuilder(),
    (paper) => paper.boldLine('Küche im Erdgeschoss links', 'large').line('Küche im Erdgeschoss links'),
    '[ESC ! 48][ESC E 1]Küche im Erdgeschoss\nlinks\n[ESC E 0][ESC ! 0]Küche im Erdgeschoss links\n',
  ],
])('%s', (_name, paper, print, expected) => {
  print(paper);
  expect(readable(paper.toBuffer())).toBe(expected);
});
