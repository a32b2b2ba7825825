import { useEffect, useRef, useState } from 'react';
import { after, type Stop } from '../../platform/clock.ts';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { NumericPad } from '../../ui/fields/Keypad.tsx';
import { PinDots } from '../../ui/fields/PinDots.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import style from './PinEntry.module.css';
import { PIN_LENGTH, pinDigits } from './pin.ts';

interface Props {
  hint: string;
  busy?: boolean;
  error: string;
  /** Lets the last dot show before the PIN is taken. */
  takeDelayMs?: number;
  /** The next PIN is begun: what was wrong with the last one no longer matters. */
  onType?: () => void;
  /** Four digits stand. When this is over they go, unless others were typed meanwhile. */
  onPin: (pin: string) => Promise<void> | void;
}

/** Dots and keypad for a PIN. */
export function PinEntry({ hint, busy, error, takeDelayMs = 100, onType, onPin }: Props) {
  const [pin, setPin] = useState('');
  const stopWaiting = useRef<Stop>(undefined);
  useEffect(() => () => stopWaiting.current?.(), []);

  const take = async (typed: string) => {
    await onPin(typed);
    setPin((current) => (current === typed ? '' : current));
  };
  const change = (text: string) => {
    const digits = pinDigits(text);
    setPin(digits);
    if (digits) onType?.();
    stopWaiting.current?.();
    if (digits.length === PIN_LENGTH) stopWaiting.current = after(takeDelayMs, () => void take(digits));
  };
  return (
    <>
      <p className={style.hint}>{hint}</p>
      <PinDots filled={pin.length} />
      <div className={style.state}>{busy ? <Spinner /> : error && <ErrorText text={error} />}</div>
      <div className={style.keypad}>
        <NumericPad value={pin} onChange={change} integerOnly />
      </div>
    </>
  );
}
