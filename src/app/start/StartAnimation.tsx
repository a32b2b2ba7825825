/*
 * Runs the opening picture from mount to its end and then calls `onDone` once. The plan is fixed
 * at mount, the layout follows the window, and the stored language arrives later and only adds the
 * tagline. A layout effect owns the timers: the planned end and a touch both lead to `fade`, whose
 * end calls `finish`, and a hard timeout calls `finish` directly.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { after, type Stop } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { OpeningPicture } from './OpeningPicture.tsx';
import { once } from './once.ts';
import style from './StartAnimation.module.css';
import { startAnimationLayout } from './startAnimationLayout.ts';
import { HARD_TIMEOUT_MS, SKIP_FADE_MS, startAnimationPlan } from './startAnimationPlan.ts';
import { STORED_LANGUAGE_KEY, startAnimationTagline } from './startAnimationTagline.ts';

const EASE_OUT = 'cubic-bezier(0.333, 0.667, 0.667, 1)';

function followWindow(report: () => void): Stop {
  addEventListener('resize', report);
  return () => removeEventListener('resize', report);
}

function useWindowLayout() {
  // The snapshots are plain numbers, which React can compare between renders. An object built on
  // each call would count as a change every time.
  const width = useSyncExternalStore(followWindow, () => innerWidth);
  const height = useSyncExternalStore(followWindow, () => innerHeight);
  return useMemo(() => startAnimationLayout(width, height), [width, height]);
}

/**
 * The opening picture above everything while the main part loads. It waits for nothing, and from the first touch on it
 * lets every further one through.
 */
export function StartAnimation({ onDone }: { onDone: () => void }) {
  // The initializer runs once, so the plan keeps its identity and a later change of the motion
  // setting doesn't restart the picture.
  const [plan] = useState(() => startAnimationPlan(matchMedia('(prefers-reduced-motion: reduce)').matches));
  // `undefined` means still reading and holds the tagline back; `null` after a failed read shows
  // it in German.
  const [language, setLanguage] = useState<string | null>();
  const layout = useWindowLayout();
  const overlay = useRef<HTMLButtonElement>(null);
  const skip = useRef(() => {});
  // Calls the newest `onDone` without making it a dependency, so a parent passing a new function
  // doesn't restart the timers.
  const done = useEffectEvent(onDone);

  useEffect(() => {
    storage.get(STORED_LANGUAGE_KEY).then(setLanguage, () => setLanguage(null));
  }, []);

  // Before the first picture shows, so that the first touch counts.
  useLayoutEffect(() => {
    const finish = once(() => done());
    const timers = [after(HARD_TIMEOUT_MS, finish)];
    let fading = false;
    const fade = (ms: number) => {
      const picture = overlay.current;
      // The first fade wins: a touch during the planned fade, or the planned fade after a touch,
      // changes nothing.
      if (fading || !picture) return;
      fading = true;
      picture.style.pointerEvents = 'none';
      const timing = { duration: ms, easing: EASE_OUT, fill: 'forwards' } as const;
      picture.animate({ opacity: 0 }, timing);
      picture.firstElementChild?.animate({ scale: 1.05 }, timing);
      timers.push(after(ms, finish));
    };
    skip.current = () => fade(SKIP_FADE_MS);
    // With motion the fade starts at 1630 + 550 = 2180 ms and ends at 2560 ms, well before the
    // hard timeout at 4500 ms.
    timers.push(after(plan.buildMs + plan.holdMs, () => fade(plan.fadeOutMs)));
    return () => {
      for (const stop of timers) stop();
    };
  }, [plan]);

  return (
    <button type="button" ref={overlay} className={style.overlay} aria-label="Velnora" onClick={() => skip.current()}>
      <OpeningPicture
        plan={plan}
        layout={layout}
        tagline={language === undefined ? undefined : startAnimationTagline(language)}
      />
    </button>
  );
}
