import { type ComponentType, useSyncExternalStore } from 'react';
import { surely } from '../platform/surely.ts';

export interface LaterView<Props> {
  fetched: () => ComponentType<Props> | undefined;
  subscribe: (redraw: () => void) => () => void;
}

const fetches: (() => void)[] = [];

/** Fetches every view that comes later, so that nobody has to wait for one, nor needs the host for it. */
export function fetchLaterViews(): void {
  for (const fetch of fetches.splice(0)) fetch();
}

/** A view whose code is no part of what the page begins with. */
export function comesLater<Props>(load: () => Promise<ComponentType<Props>>): LaterView<Props> {
  let view: ComponentType<Props> | undefined;
  const redraws = new Set<() => void>();
  fetches.push(async () => {
    view = await surely(load);
    for (const redraw of redraws) redraw();
  });
  return {
    fetched: () => view,
    subscribe: (redraw) => {
      redraws.add(redraw);
      return () => void redraws.delete(redraw);
    },
  };
}

/** The view, once it is there. */
export const useLaterView = <Props>({ subscribe, fetched }: LaterView<Props>): ComponentType<Props> | undefined =>
  useSyncExternalStore(subscribe, fetched);
