import clsx from 'clsx';
import { Delete } from 'lucide-react';
import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after, type Stop } from '../../platform/clock.ts';
import style from './Keypad.module.css';
import { typeOnKeypad } from './keypadText.ts';

const LONG_PRESS_MS = 500;

interface Props {
  value: string;
  onChange: (value: string) => void;
  /** Francs. */
  quickAmounts?: number[];
  exactCents?: number | undefined;
  exactLabel?: string | undefined;
  currencySymbol?: string;
  /** Digits only, for codes. A leading zero stays, and the caller limits the length. */
  integerOnly?: boolean;
  disabled?: boolean;
}

/** Types amounts in francs, or codes. It holds no text of its own. */
export function NumericPad({
  value,
  onChange,
  quickAmounts = [],
  exactCents,
  exactLabel,
  currencySymbol = '',
  integerOnly = false,
  disabled = false,
}: Props) {
  const t = useLanguageStore((state) => state.t);
  const report = (text: string) => {
    if (!disabled) onChange(text); // a disabled button still hears of pointers
  };
  const clearKey = (
    <button
      type="button"
      className={style.clear}
      disabled={disabled}
      aria-label={t('clear_all')}
      onClick={() => report('')}
    >
      C
    </button>
  );
  const typingKey = (key: string) => (
    <button
      key={key}
      type="button"
      disabled={disabled}
      {...onTouch(() => report(typeOnKeypad(value, key, integerOnly)))}
    >
      {key}
    </button>
  );
  return (
    <div className={clsx(style.keypad, disabled && style.disabled)}>
      {(quickAmounts.length > 0 || exactCents !== undefined) && (
        <div className={style.quick}>
          {quickAmounts.map((amount) => (
            <button key={amount} type="button" disabled={disabled} onClick={() => report(amount.toFixed(2))}>
              {currencySymbol}
              {amount}
            </button>
          ))}
          {exactCents !== undefined && (
            <button
              type="button"
              className={style.exact}
              disabled={disabled}
              onClick={() => report((exactCents / 100).toFixed(2))}
            >
              {exactLabel ?? t('exact_amount')}
            </button>
          )}
          {clearKey}
        </div>
      )}
      <div className={style.keys}>
        {['1', '2', '3', '4', '5', '6', '7', '8', '9'].map(typingKey)}
        {integerOnly ? clearKey : typingKey('.')}
        {typingKey('0')}
        <DeleteKey
          label={t('delete')}
          disabled={disabled}
          onPress={() => report(value.slice(0, -1))}
          onLongPress={() => report('')}
        />
      </div>
    </div>
  );
}

/** Reacts when the finger lands: two thumbs that overlap while typing would lose a digit with clicks alone. */
const onTouch = (press: () => void) => ({
  onPointerDown: ({ button }: PointerEvent) => {
    if (button === 0) press();
  },
  // From the keyboard or a screen reader.
  onClick: ({ detail }: MouseEvent) => {
    if (detail === 0) press();
  },
});

interface DeleteKeyProps {
  label: string;
  disabled: boolean;
  onPress: () => void;
  onLongPress: () => void;
}

function DeleteKey({ label, disabled, onPress, onLongPress }: DeleteKeyProps) {
  const stop = useRef<Stop>(undefined);
  const wasLong = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a key that is held while the pad gets disabled does nothing
  useEffect(() => () => stop.current?.(), [disabled]);
  const release = () => stop.current?.();
  return (
    <button
      type="button"
      className={style.clear}
      disabled={disabled}
      aria-label={label}
      onPointerDown={() => {
        wasLong.current = false;
        stop.current?.();
        stop.current = after(LONG_PRESS_MS, () => {
          wasLong.current = true;
          onLongPress();
        });
      }}
      onPointerUp={release}
      onPointerLeave={release}
      onPointerCancel={release}
      onContextMenu={(event) => event.preventDefault()}
      onClick={({ detail }) => {
        if (detail === 0 || !wasLong.current) onPress();
      }}
    >
      <Delete />
    </button>
  );
}
