/** Something that has to be fast, measured beside what it is held against. All functions may be asynchronous. */
export interface Figure {
  name: string;
  prepare?: () => unknown;
  /** A number that it answers is the time in milliseconds, measured by itself. */
  run: () => unknown;
  /** 300 when not given, after as many to warm up. */
  runs?: number;
  /** Does the same by other means, or the part that nobody can do without. */
  peer?: { name: string; run: () => unknown };
  /** What people notice. */
  limit?: { name: string; milliseconds: number };
  /** Runs after all figures. */
  finish?: () => unknown;
}

export const ONE_FRAME = { name: 'one frame', milliseconds: 1000 / 60 };
