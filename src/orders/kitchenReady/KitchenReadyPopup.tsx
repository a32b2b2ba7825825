import clsx from 'clsx';
import { ChefHat, X } from 'lucide-react';
import { useEffect } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every, now } from '../../platform/clock.ts';
import { useProductName } from '../../shop/products/useProductName.ts';
import { SETTLE_MS } from '../../ui/dialogs/useSettled.ts';
import { useSteadyCards } from '../steadyCards.ts';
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
  const shown = entries.slice(0, SHOWN);
  const isSteady = useSteadyCards(shown.map(({ id }) => id));
  const isAnyKept = entries.length > 0;
  useEffect(() => (isAnyKept ? every(SWEEP_MS, () => clearExpired()) : undefined), [isAnyKept, clearExpired]);
  return (
    <div className={style.cards} role="status">
      {shown.map((entry) => (
        <Card key={entry.id} entry={entry} isSteady={isSteady} />
      ))}
    </div>
  );
}

interface CardProps {
  entry: KitchenReadyEntry;
  isSteady: (id: string) => boolean;
}

/** A tap anywhere on it takes it away, but not one that meant what was there before it came. */
function Card({ entry, isSteady }: CardProps) {
  const t = useLanguageStore((state) => state.t);
  const dismiss = useKitchenReadyStore((state) => state.dismiss);
  const { id, receivedAt, payload } = entry;
  const tap = () => {
    if (isSteady(id) && now() - receivedAt >= SETTLE_MS) dismiss(id);
  };
  const lines = kitchenReadyLines(payload, useProductName());
  return (
    <button type="button" className={clsx(style.card, payload.complete && style.complete)} onClick={tap}>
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
