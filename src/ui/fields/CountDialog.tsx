/*
 * Lets a count be typed instead of tapped. The text lives here until it is applied, so cancelling
 * leaves the caller's number untouched.
 */
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../Button.tsx';
import { Dialog } from '../dialogs/Dialog.tsx';
import { SumEntry } from './SumEntry.tsx';

/**
 * Other characters are dropped before the cut, so "12.345" becomes "1234", and 9999 is the highest
 * count.
 */
const MOST_DIGITS = 4;

interface Props {
  /** What is counted. */
  name: string;
  pieces: number;
  onChange: (pieces: number) => void;
  onClose: () => void;
}

/** Takes a number of pieces that would be many taps. */
export function CountDialog({ name, pieces, onChange, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [typed, setTyped] = useState(String(pieces));
  const apply = () => {
    // Enter comes here too, past the disabled button, and an empty text would otherwise be
    // reported as 0. A typed "0" does pass.
    if (!typed) return;
    // The caller hears of the closing first, then of the number.
    onClose();
    onChange(Number(typed));
  };
  // A list draws no dialog inside a row that has scrolled away.
  return createPortal(
    <Dialog title={name} size="sum" onClose={onClose}>
      <SumEntry
        label={t('measured_qty_title')}
        value={typed}
        onChange={(text) => setTyped(text.replace(/\D/g, '').slice(0, MOST_DIGITS))}
        placeholder="0"
        integerOnly
        onEnter={apply}
      >
        <Button main onPress={onClose}>
          {t('cancel')}
        </Button>
        <Button kind="primary" main disabled={!typed} onPress={apply}>
          {t('dayclose_apply')}
        </Button>
      </SumEntry>
    </Dialog>,
    document.body,
  );
}
