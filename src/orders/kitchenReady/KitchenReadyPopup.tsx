import clsx from 'clsx';
import { ChefHat, X } from 'lucide-react';
import { useEffect } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every } from '../../platform/clock.ts';
import style from './KitchenReadyPopup.module.css';
import { type KitchenReadyEntry, useKitchenReadyStore } from './kitchenReadyStore.ts';
import { kitchenReadyHeader, kitchenReadyLines, kitchenReadyTitle } from './kitchenReadyTexts.ts';

const SHOWN = 3;
const SWEEP_MS = 5000;

/**
 * Cards in the upper right corner for what the kitchen has finished. All outside an open dialog is out of reach, so the
 * popups of orders show them once more, in the same place.
 */
export function KitchenReadyPopup() {
  const { entries, clearExpired } = useKitchenReadyStore();
  const isAnyKept = entries.length > 0;
  useEffect(() => (isAnyKept ? every(SWEEP_MS, () => clearExpired()) : undefined), [isAnyKept, clearExpired]);
  return (
    <div className={style.cards} role="status">
      {entries.slice(0, SHOWN).map((entry) => (
        <Card key={entry.id} entry={entry} />
      ))}
    </div>
  );
}

/** A tap anywhere on it takes it away. */
function Card({ entry }: { entry: KitchenReadyEntry }) {
  const t = useLanguageStore((state) => state.t);
  const dismiss = useKitchenReadyStore((state) => state.dismiss);
  const { id, payload } = entry;
  const lines = kitchenReadyLines(payload);
  return (
    <button type="button" className={clsx(style.card, payload.complete && style.complete)} onClick={() => dismiss(id)}>
      <span className={style.head}>
        <ChefHat />
        <span>{kitchenReadyHeader(entry, t)}</span>
        <X />
      </span>
      <b className={style.title}>{kitchenReadyTitle(payload, t)}</b>
      {lines && <span className={style.lines}>{lines}</span>}
      <span className={style.seen}>{t('kitchen_ready_dismiss')}</span>
    </button>
  );
}
