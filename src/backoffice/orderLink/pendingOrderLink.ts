import type { ChargedLine } from './chargedLine.ts';

/** What the last line for a repair or a special order pays, until its sale is linked to it. */
export interface PendingOrderLink {
  kind: 'repair' | 'so';
  /** Of the repair or special order. */
  id: string;
  /** The same for people. */
  number: string;
  /** When its line went into the cart, by the service's clock. */
  ts: number;
  line: ChargedLine;
  /** The line costs nothing: the repair is closed as one under warranty. */
  warranty?: true;
}

/** It outlives the screen, since the sale is made on another one. */
let pending: PendingOrderLink | null = null;

export const getPendingOrderLink = (): PendingOrderLink | null => pending;

/** Takes the place of an earlier one. */
export function setPendingOrderLink(link: PendingOrderLink): void {
  pending = link;
}

/** When a link is named, one that has taken its place stays. */
export function clearPendingOrderLink(link = pending): void {
  if (pending === link) pending = null;
}
