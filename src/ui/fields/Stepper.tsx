/*
 * Shows a count between a minus and a plus button, while the number itself belongs to the caller.
 * The two buttons only report a tap, and a tap on the count opens a dialog that passes a typed
 * number on to `onType`.
 */
import clsx from 'clsx';
import { Minus, Plus } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { CountDialog } from './CountDialog.tsx';
import style from './Stepper.module.css';

interface Props {
  /** What is counted. */
  name: string;
  value: number;
  /**
   * No lower limit is checked here: the button still calls this at 0.
   */
  onLess: () => void;
  onMore: () => void;
  /** Takes a number of pieces that was typed: forty taps are too many. */
  onType: (pieces: number) => void;
  large?: boolean;
}

export function Stepper({ name, value, onLess, onMore, onType, large }: Props) {
  const t = useLanguageStore((state) => state.t);
  // The dialog is mounted only while this is true, so each opening starts anew.
  const [isTyping, setTyping] = useState(false);
  return (
    <span className={clsx(style.stepper, large && style.large)}>
      <button type="button" aria-label="− 1" onClick={onLess}>
        <Minus />
      </button>
      <button
        type="button"
        className={style.count}
        aria-label={`${t('measured_qty_title')} ${value} — ${name}`}
        onClick={() => setTyping(true)}
      >
        {value}
      </button>
      <button type="button" aria-label="+ 1" onClick={onMore}>
        <Plus />
      </button>
      {isTyping && <CountDialog name={name} pieces={value} onChange={onType} onClose={() => setTyping(false)} />}
    </span>
  );
}
