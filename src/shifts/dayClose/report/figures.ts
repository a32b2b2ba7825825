import type { Fields } from '../../../platform/outsideData.ts';

/** A whole number of a report; null for anything that is no number, a text with digits too. */
export const figureOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? Math.round(value) + 0 : null;

/** The same where a value is needed. */
export const centsOf = (value: unknown): number => figureOf(value) ?? 0;

export const firstFigure = (...values: unknown[]): number | null =>
  values.map(figureOf).find((figure) => figure !== null) ?? null;

export const sumOf = <Row extends object>(rows: readonly Row[], field: keyof Row): number =>
  rows.reduce((sum, row) => sum + Number(row[field]), 0);

/** The figures of a register day as the service sends them: the running ones, or those of its close. */
export type DayData = Fields;
