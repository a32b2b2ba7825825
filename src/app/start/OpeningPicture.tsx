/*
 * Draws the opening picture as nested spans and leaves their movement to the browser's Web
 * Animations API. The `motions` table pairs an element with its keyframes and with one of five
 * time windows, which `partsOf` fills from the plan. `OpeningPicture` hands the layout's numbers
 * to the style sheet as CSS custom properties and wraps what moves in `Moving`, which starts the
 * animation before the first paint and cancels it on unmount. No React state is kept here, so the
 * picture goes on moving without another render.
 */
import { type ComponentProps, type CSSProperties, useLayoutEffect, useRef } from 'react';
import logo from '../../assets/velnora-logo-transparent.svg';
import style from './OpeningPicture.module.css';
import type { startAnimationLayout } from './startAnimationLayout.ts';
import type { StartAnimationPlan } from './startAnimationPlan.ts';
import type { startAnimationTagline } from './startAnimationTagline.ts';

/**
 * These name time windows, not elements: `pulse` times both the pulse and the dashes, and `aura`
 * also times the grid, the ghost and the tagline.
 */
type Part = 'aura' | 'scan' | 'pulse' | 'lock' | 'wordmark';
type Motion = [part: Part, keyframes: Keyframe[]];

const EASE_OUT_QUAD = 'cubic-bezier(0.333, 0.667, 0.667, 1)';
const EASE_OUT_CUBIC = 'cubic-bezier(0.333, 1, 0.667, 1)';
const EASE_IN_OUT_CUBIC = 'cubic-bezier(0.65, 0, 0.35, 1)';

/**
 * The windows overlap on purpose of the plan: with motion the scan runs from 200 to 1150 ms, while
 * the lock already starts at 900 ms. A delay counts from the moment the element's own animation
 * starts, so a tagline mounted late still fades in fully.
 */
const partsOf = (plan: StartAnimationPlan): Record<Part, { delay: number; duration: number; easing: string }> => ({
  aura: { delay: 0, duration: plan.auraMs, easing: EASE_OUT_QUAD },
  scan: { delay: plan.scanDelayMs, duration: plan.scanMs, easing: EASE_IN_OUT_CUBIC },
  pulse: { delay: plan.pulseDelayMs, duration: plan.pulseMs, easing: EASE_OUT_CUBIC },
  lock: { delay: plan.lockDelayMs, duration: plan.lockMs, easing: EASE_OUT_CUBIC },
  wordmark: { delay: plan.wordmarkDelayMs, duration: plan.wordmarkMs, easing: EASE_OUT_CUBIC },
});

/* Only what the browser moves without the page, which is busy loading meanwhile. */
const motions = {
  grid: ['aura', [{ opacity: 0 }, { opacity: 0.55 }]],
  aura: [
    'aura',
    [
      { opacity: 0, scale: 0.75 },
      { opacity: 1, scale: 1 },
    ],
  ],
  pulse: [
    'pulse',
    [
      { opacity: 0, scale: 0.34 },
      { opacity: 0.9, offset: 0.12 },
      { opacity: 0.4, offset: 0.6 },
      { opacity: 0, scale: 1 },
    ],
  ],
  dashes: [
    'pulse',
    [
      { opacity: 0, rotate: '-28deg', scale: 0.9 },
      { opacity: 0, offset: 0.35 },
      { opacity: 0.5, rotate: '0deg', scale: 0.84 },
    ],
  ],
  ghost: ['aura', [{ opacity: 0 }, { opacity: 0.09 }]],
  uncovering: ['scan', [{ translate: '0 -100%' }, { translate: '0 0' }]],
  uncovered: ['scan', [{ translate: '0 100%' }, { translate: '0 0' }]],
  beam: [
    'scan',
    [
      { opacity: 0, translate: '0 0' },
      { opacity: 1, offset: 0.04 },
      { opacity: 1, offset: 0.9 },
      { opacity: 0, translate: '0 100%' },
    ],
  ],
  frame: [
    'lock',
    [
      { opacity: 0, scale: 1.16 },
      { opacity: 1, scale: 1 },
    ],
  ],
  wordmark: [
    'wordmark',
    [
      { opacity: 0, translate: '0 10px' },
      { opacity: 1, translate: '0 0' },
    ],
  ],
  line: ['wordmark', [{ scale: '0 1' }, { scale: '1 1' }]],
  tagline: ['aura', [{ opacity: 0 }, { opacity: 1 }]],
} satisfies Record<string, Motion>;

interface MovingProps extends ComponentProps<'span'> {
  plan: StartAnimationPlan;
  motion: keyof typeof motions;
}

function Moving({ plan, motion, ...span }: MovingProps) {
  const ref = useRef<HTMLSpanElement>(null);
  // A layout effect runs before the browser paints. In a plain effect the element could show for a
  // moment in its finished state and then jump back to its first keyframe.
  useLayoutEffect(() => {
    const [part, keyframes] = motions[motion] as Motion;
    // `fill: 'both'` holds the first keyframe during the delay and the last one afterwards: the
    // frame stays invisible for its 900 ms and visible once it has locked. With the all-zero plan
    // each element takes its last keyframe at once, so the pulse and the beam, which end at
    // opacity 0, don't show.
    const running = ref.current?.animate(keyframes, { ...partsOf(plan)[part], fill: 'both' });
    // Cancelling also removes the held keyframes, so a rerun doesn't stack on the old animation.
    // The effect compares `plan` by identity: a new object with equal numbers would restart the
    // movement, while a new layout or tagline leaves it running.
    return () => running?.cancel();
  }, [plan, motion]);
  return <span ref={ref} {...span} />;
}

interface Props {
  plan: StartAnimationPlan;
  layout: ReturnType<typeof startAnimationLayout>;
  /** Absent until the language is known. */
  tagline: ReturnType<typeof startAnimationTagline> | undefined;
}

/** The logo, uncovered by a beam of light on a dark grid, with the wordmark below it. From back to front. */
export function OpeningPicture({ plan, layout, tagline }: Props) {
  // A `ringSize` of 696 becomes `--ringSize: 696px`. The style sheet depends on these names, so
  // renaming a field of the layout means renaming it there too.
  const sizes = Object.fromEntries(Object.entries(layout).map(([name, size]) => [`--${name}`, `${size}px`]));
  // One name picks both the keyframes and the CSS class, so a new motion needs an entry in each.
  const moving = (motion: keyof typeof motions) => ({ plan, motion, className: style[motion] });
  const { ringSize } = layout;
  // The radius stops 2 units short of the edge, so that a stroke up to 4 units wide isn't cut off:
  // for 696 the centre is 348 and the radius 346.
  const ring = (
    <svg viewBox={`0 0 ${ringSize} ${ringSize}`} aria-hidden>
      <circle cx={ringSize / 2} cy={ringSize / 2} r={ringSize / 2 - 2} />
    </svg>
  );
  // Later siblings lie in front unless the styles say otherwise. `uncovering` moves down from
  // -100% while `uncovered`, inside it, moves up from 100%. Both share the scan's timing, so with
  // boxes of equal height the shifts cancel out, -50% against 50% halfway, and the logo stands
  // still while the edge of the outer box passes over it.
  return (
    <span className={style.picture} style={sizes as CSSProperties}>
      <Moving {...moving('grid')} />
      <Moving {...moving('aura')} />
      <Moving {...moving('pulse')}>{ring}</Moving>
      <Moving {...moving('dashes')}>{ring}</Moving>
      <Moving {...moving('ghost')}>
        <img src={logo} alt="" />
      </Moving>
      <span className={style.logo}>
        <Moving {...moving('uncovering')}>
          <Moving {...moving('uncovered')}>
            <img src={logo} alt="" />
          </Moving>
        </Moving>
      </span>
      <Moving {...moving('beam')} />
      <Moving {...moving('frame')}>
        <i />
        <i />
        <i />
        <i />
      </Moving>
      <Moving {...moving('wordmark')}>
        <span>
          Vel<b>nora</b>
        </span>
        <Moving {...moving('line')} />
      </Moving>
      {tagline && (
        <Moving {...moving('tagline')}>
          {tagline.before}
          <b>{tagline.brand}</b>
          {tagline.after}
        </Moving>
      )}
    </span>
  );
}
