/**
 * Holds the timing of the opening picture and derives its phases: build, hold and fade-out.
 * `startAnimationPlan` picks the moving or the still set of part times, takes the latest end among
 * the parts as the build time, and adds the hold and fade that belong to the same choice. The skip
 * fade and the hard timeout stand outside the plan and are the same with and without motion.
 */
export const AURA_MS = 450;
export const SCAN_DELAY_MS = 200;
export const SCAN_MS = 950;
export const PULSE_DELAY_MS = 250;
export const PULSE_MS = 1100;
export const LOCK_DELAY_MS = 900;
export const LOCK_MS = 420;
export const WORDMARK_DELAY_MS = 1150;
export const WORDMARK_MS = 480;
/** The picture stands still between its last movement and the fade. */
export const HOLD_MS = 550;
export const FADE_OUT_MS = 380;
export const SKIP_FADE_MS = 180;
export const REDUCED_HOLD_MS = 650;
export const REDUCED_FADE_MS = 250;
export const HARD_TIMEOUT_MS = 4500;

const moving = {
  auraMs: AURA_MS,
  scanDelayMs: SCAN_DELAY_MS,
  scanMs: SCAN_MS,
  pulseDelayMs: PULSE_DELAY_MS,
  pulseMs: PULSE_MS,
  lockDelayMs: LOCK_DELAY_MS,
  lockMs: LOCK_MS,
  wordmarkDelayMs: WORDMARK_DELAY_MS,
  wordmarkMs: WORDMARK_MS,
};

/**
 * The type demands the same fields as `moving`, so a part added there must get its zero here.
 */
const still: typeof moving = {
  auraMs: 0,
  scanDelayMs: 0,
  scanMs: 0,
  pulseDelayMs: 0,
  pulseMs: 0,
  lockDelayMs: 0,
  lockMs: 0,
  wordmarkDelayMs: 0,
  wordmarkMs: 0,
};

/** When the parts of the opening picture move, in milliseconds from its start. */
export function startAnimationPlan(reducedMotion: boolean) {
  const parts = reducedMotion ? still : moving;
  // Parts overlap, so the latest end counts, not the sum: the ends are 450, 1150, 1350, 1320 and
  // 1630 ms, which gives 1630. A new part must be listed here, or the hold may begin while it
  // still moves.
  const buildMs = Math.max(
    parts.auraMs,
    parts.scanDelayMs + parts.scanMs,
    parts.pulseDelayMs + parts.pulseMs,
    parts.lockDelayMs + parts.lockMs,
    parts.wordmarkDelayMs + parts.wordmarkMs,
  );
  const holdMs = reducedMotion ? REDUCED_HOLD_MS : HOLD_MS;
  const fadeOutMs = reducedMotion ? REDUCED_FADE_MS : FADE_OUT_MS;
  return { ...parts, buildMs, holdMs, fadeOutMs, totalMs: buildMs + holdMs + fadeOutMs };
}

export type StartAnimationPlan = ReturnType<typeof startAnimationPlan>;
