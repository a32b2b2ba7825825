import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { after, now } from '../platform/clock.ts';
import style from './BannerRoom.module.css';

const CALM_MS = 2000;
const TOUCHES = ['pointerdown', 'pointerup', 'touchend'];

/** Gives the room the height of its banners as soon as nobody has touched the screen for a while. */
function fitWhenCalm(room: HTMLElement, banners: HTMLElement): () => void {
  let touchedAt = Number.NEGATIVE_INFINITY;
  let isAnswer = false;
  let stop = () => {};
  const giveRoom = () => {
    room.style.height = `${banners.offsetHeight}px`;
  };
  const settle = () => {
    stop();
    const restMs = isAnswer ? 0 : touchedAt + CALM_MS - now();
    if (restMs > 0) stop = after(restMs, settle);
    else giveRoom();
  };
  const touch = ({ target }: Event) => {
    touchedAt = now();
    // What staff close in a banner or its dialog goes at once.
    isAnswer = target instanceof Node && room.contains(target);
  };
  // It reports the first height too, and before anything shows.
  const changes = new ResizeObserver(settle);
  changes.observe(banners);
  for (const kind of TOUCHES) addEventListener(kind, touch, { capture: true });
  return () => {
    stop();
    changes.disconnect();
    for (const kind of TOUCHES) removeEventListener(kind, touch, { capture: true });
  };
}

/**
 * Where banners come and go by themselves. They push down all that is below, so they wait until no thumb is on its way
 * there.
 */
export function BannerRoom({ children }: { children: ReactNode }) {
  const room = useRef<HTMLDivElement>(null);
  const banners = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (!room.current || !banners.current) return;
    return fitWhenCalm(room.current, banners.current);
  }, []);
  return (
    <div ref={room} className={style.room}>
      <div ref={banners}>{children}</div>
    </div>
  );
}
