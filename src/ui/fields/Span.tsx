import type { ReactNode } from 'react';

/** Takes this many of the twelve columns of a "record" dialog. */
export const Span = ({ of, children }: { of: number; children: ReactNode }) => (
  <div style={{ gridColumn: `span ${of}` }}>{children}</div>
);
