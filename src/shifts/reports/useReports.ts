/*
 * Hands the store of one visit down through a context, and lets a component follow just the part
 * of its state that it selects.
 */
import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { ReportsState, ReportsVisit } from './reportsVisit.ts';

export const ReportsContext = createContext<ReportsVisit | null>(null);

/** Within the business reports: what this visit holds. */
export function useReports<Value>(select: (state: ReportsState) => Value): Value {
  const visit = useContext(ReportsContext);
  if (!visit) throw new Error('outside the reports');
  return useStore(visit, select);
}
