import { Minus, Plus } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Chips } from '../../ui/fields/Chips.tsx';
import style from './PrepTime.module.css';

const STEP = 5;
const PRESETS = [10, 15, 20, 30, 45, 60];

interface Props {
  minutes: number;
  onChange: (minutes: number) => void;
}

/** How long the kitchen needs, as the customer is told. */
export function PrepTime({ minutes, onChange }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.prepTime}>
      <p className={style.label}>{t('estimated_time')}</p>
      <div className={style.minutes}>
        <button type="button" aria-label={`− ${STEP} Min.`} onClick={() => onChange(Math.max(STEP, minutes - STEP))}>
          <Minus />
        </button>
        <output>
          <b>{minutes}</b> Min.
        </output>
        <button type="button" aria-label={`+ ${STEP} Min.`} onClick={() => onChange(minutes + STEP)}>
          <Plus />
        </button>
      </div>
      <div className={style.presets}>
        <Chips
          items={PRESETS.map((preset) => ({ key: String(preset), label: `${preset} Min.` }))}
          value={String(minutes)}
          onChange={(preset) => onChange(Number(preset))}
        />
      </div>
    </div>
  );
}
