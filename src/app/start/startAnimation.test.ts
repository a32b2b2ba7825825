/*
 * Pins the numbers of the plan, the layout and the tagline's fallback. The functions under test
 * are pure, so no browser or clock is needed.
 */
import { expect, test } from 'vitest';
import { startAnimationLayout } from './startAnimationLayout.ts';
import { startAnimationPlan } from './startAnimationPlan.ts';
import { startAnimationTagline } from './startAnimationTagline.ts';

test('the whole picture takes two and a half seconds, or one without motion', () => {
  expect(startAnimationPlan(false)).toMatchObject({ buildMs: 1630, holdMs: 550, fadeOutMs: 380, totalMs: 2560 });
  expect(startAnimationPlan(true)).toMatchObject({ buildMs: 0, holdMs: 650, fadeOutMs: 250, totalMs: 900 });
});

// Each window lets another limit win: in 3000 × 700 the height decides, 700 × 0.3 × 1024 / 491 ≈
// 438, and in 320 × 480 the width does, 320 × 0.44 ≈ 141.
test.each([
  [1280, 800, { logoWidth: 501, logoHeight: 240, logoLeft: 390, logoTop: 232, ringSize: 696, wordmarkTop: 565 }],
  [3000, 700, { logoWidth: 438, logoLeft: 1281, ringSize: 608, taglineBottom: 39 }],
  [320, 480, { logoWidth: 141, logoTop: 177, wordmarkSize: 18, taglineSize: 12, cornerSize: 12 }],
])('the picture fits a window of %i × %i', (width, height, layout) => {
  expect(startAnimationLayout(width, height)).toMatchObject(layout);
});

test('a window without a size counts as a small one', () => {
  expect(startAnimationLayout(0, Number.NaN)).toEqual(startAnimationLayout(320, 480));
});

test('the tagline is German in a language that it does not know', () => {
  expect(startAnimationTagline('tr')).toEqual({ before: 'Bir ', brand: 'Feldspire', after: ' ürünü' });
  // `toString` stands for names that every object inherits: a bare lookup in the table would find
  // a function instead of falling back.
  for (const unknown of ['es', null, 'toString'])
    expect(startAnimationTagline(unknown)).toEqual(startAnimationTagline('de'));
});
