/*
 * Hands the store of the current visit to components through a React context, and lets them
 * subscribe to a selected value.
 */
import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { DayCloseState, DayCloseVisit } from './visit/dayCloseState.ts';

/**
 * Null marks a missing provider, on which useDayCloseVisit throws.
 */
export const DayCloseContext = createContext<DayCloseVisit | null>(null);

export function useDayCloseVisit(): DayCloseVisit {
  const visit = useContext(DayCloseContext);
  if (!visit) throw new Error('outside the day close');
  return visit;
}

/** Within the day close: what this visit holds. */
export const useDayClose = <Value>(select: (state: DayCloseState) => Value): Value =>
  useStore(useDayCloseVisit(), select);
