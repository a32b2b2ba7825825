import { expect, test } from 'vitest';
import { ESCPOSBuilder } from './escposBuilder.ts';
import { paperMs } from './paperTime.ts';

/** Ten lines, five of them of double height, and a cut: some 6 cm. */
function bon(paper: ESCPOSBuilder): ESCPOSBuilder {
  for (let line = 0; line < 5; line++)
    paper.doubleHeight(true).line('1x Tagessuppe').doubleHeight(false).line('ohne Brot');
  return paper.feed(3).cut();
}

test.each<[string, (paper: ESCPOSBuilder) => unknown, [least: number, most: number]]>([
  ['an opened drawer', (paper) => paper.openDrawer(), [0, 0]],
  ['a bon', bon, [600, 1500]],
  ['eighteen bons in one job', (paper) => Array.from({ length: 18 }, () => bon(paper)), [11_000, 27_000]],
  // Full of bytes that mean a new line elsewhere.
  [
    'a drawn page of 20 cm',
    (paper) => paper.rasterImage(576, 1600, new Uint8Array(72 * 1600).fill(10)).cut(),
    [2000, 3000],
  ],
])('a slow printer gets the time for %s', (_name, print, [least, most]) => {
  const paper = new ESCPOSBuilder().init();
  print(paper);
  const ms = paperMs(paper.toBuffer());
  expect(ms).toBeGreaterThanOrEqual(least);
  expect(ms).toBeLessThanOrEqual(most);
});
