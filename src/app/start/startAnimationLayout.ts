/** Width over height of the logo. */
export const LOGO_ASPECT = 1024 / 491;

/**
 * Zero, negative, infinite and NaN sizes all take the fallback, so nothing below has to deal with
 * them.
 */
const sizeOr = (fallback: number, size: number): number => (Number.isFinite(size) && size > 0 ? size : fallback);

/** Where the parts of the opening picture stand in a window, in whole pixels. */
export function startAnimationLayout(windowWidth: number, windowHeight: number) {
  const width = sizeOr(320, windowWidth);
  const height = sizeOr(480, windowHeight);
  // The smallest limit wins, but never below 140. For 1280 × 800 the limits are 520, 563.2 and
  // about 500.5, so the logo becomes 501 wide once rounded.
  const logoWidth = Math.max(140, Math.min(520, width * 0.44, height * 0.3 * LOGO_ASPECT));
  const logoHeight = logoWidth / LOGO_ASPECT;
  const centerX = width / 2;
  const centerY = height * 0.44; // above the middle
  const logoTop = centerY - logoHeight / 2;
  const framePad = logoWidth * 0.11;
  const wordmarkSize = Math.max(18, logoWidth * 0.085);
  // Sizes build on each other unrounded, which keeps rounding errors from adding up. The last
  // limit of `ringSize` leaves a ring around `centerY` 4 px from the top: for 1280 × 800 it is 2 ×
  // 352 - 8 = 696, less than 750.8 and 736.
  const exact = {
    logoWidth,
    logoHeight,
    logoLeft: centerX - logoWidth / 2,
    logoTop,
    centerX,
    centerY,
    ringSize: Math.min(logoWidth * 1.5, Math.min(width, height) * 0.92, centerY * 2 - 8),
    framePad,
    cornerSize: Math.max(12, logoWidth * 0.06),
    wordmarkSize,
    wordmarkTop: logoTop + logoHeight + framePad + Math.round(wordmarkSize * 0.9),
    taglineSize: Math.max(12, wordmarkSize * 0.36),
    taglineBottom: Math.max(18, height * 0.055),
  };
  return Object.fromEntries(Object.entries(exact).map(([name, size]) => [name, Math.round(size)])) as typeof exact;
}
