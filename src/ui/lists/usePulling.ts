import { type TouchEvent, useRef } from 'react';

const FAR_ENOUGH_PX = 80;

/** For what scrolls: pulling it down from its top asks for news. A button beside it does the same, for all who do not know. */
export function usePulling(refresh: () => void) {
  const from = useRef<number | null>(null);
  return {
    onTouchStart: ({ currentTarget, touches }: TouchEvent) => {
      from.current = currentTarget.scrollTop <= 0 && touches.length === 1 ? (touches[0]?.clientY ?? null) : null;
    },
    onTouchEnd: ({ changedTouches }: TouchEvent) => {
      const to = changedTouches[0]?.clientY;
      if (from.current !== null && to !== undefined && to - from.current > FAR_ENOUGH_PX) refresh();
      from.current = null;
    },
  };
}
