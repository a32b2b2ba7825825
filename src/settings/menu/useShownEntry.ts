import { useState } from 'react';

interface Shown {
  id: string | null;
  isNew: boolean;
  /** How often an editor has begun anew. */
  turn?: number;
}

const NOTHING: Shown = { id: null, isNew: false };

/** Which entry of a tab is being changed, or whether a new one is being made. */
export function useShownEntry<Entry extends { id: string }>(entries: readonly Entry[], startsNew = false) {
  const [shown, show] = useState<Shown>({ id: null, isNew: startsNew });
  const entry = entries.find(({ id }) => id === shown.id) ?? null;
  /** What an editor has done moves nobody away who is already at another entry. */
  const leaveTo = (next: Shown) => show((now) => (now === shown ? next : now));
  return {
    /** Null for a new one too. */
    entry,
    /** Each entry has an editor of its own; undefined: none shows. */
    editorKey: shown.isNew ? 'new' : entry?.id,
    turn: shown.turn ?? 0,
    select: (id: string) => show((now) => (now.id === id ? now : { id, isNew: false })),
    startNew: () => show((now) => (now.isNew ? now : { id: null, isNew: true })),
    onStored: (id: string) => leaveTo({ id, isNew: false, turn: (shown.turn ?? 0) + 1 }),
    onDeleted: () => leaveTo(NOTHING),
  };
}
