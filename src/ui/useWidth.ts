/*
 * Keeps the width of the element that holds the returned ref in state, so that a resize draws the
 * caller again only when the rounded border-box width differs.
 */
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** The width of an element in whole points; 0 until measured. */
export function useWidth(): [RefObject<HTMLDivElement | null>, number] {
  const element = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(0);
  // Runs once, on mount: the ref must be on an element by then, or the width stays 0.
  useLayoutEffect(() => {
    if (!element.current) return;
    const observer = new ResizeObserver(([entry]) => setWidth(Math.round(entry?.borderBoxSize[0]?.inlineSize ?? 0)));
    observer.observe(element.current);
    return () => observer.disconnect();
  }, []);
  return [element, width];
}
