import { type ReactElement, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { NumericPad } from './Keypad.tsx';
import { withoutThousands } from './keypadText.ts';
import style from './SumEntry.module.css';

interface Props {
  /** Of the field: shown above it, unless something else there says it. */
  label: string;
  hidesLabel?: boolean;
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  /** Pieces instead of an amount. */
  integerOnly?: boolean;
  /** What the sum is for. When this changes, the first key replaces what stands there. */
  subject?: string | number;
  /** Says more above the field. */
  head?: ReactNode;
  /** Puts something beside the field. */
  frame?: (field: ReactElement) => ReactNode;
  hint?: ReactNode;
  /** Something else in the dialog is typed first. */
  isSecond?: boolean;
  /** Another field of the dialog that the keypad serves now. */
  served?: { value: string; onChange: (text: string) => void; integerOnly: boolean } | null;
  onFocus?: () => void;
  onEnter?: () => void;
  /** The buttons below; the last one is the next step. */
  children: ReactNode;
}

/** A sum with its keypad and the next step beneath: the same wherever one is typed, and covered by no keyboard. */
export function SumEntry({
  label,
  hidesLabel,
  value,
  onChange,
  placeholder = '0.00',
  integerOnly,
  subject = '',
  head,
  frame = (field) => field,
  hint,
  isSecond,
  served,
  onFocus,
  onEnter,
  children,
}: Props) {
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  const [typedFor, setTypedFor] = useState<string | number>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new subject is typed over
  useEffect(() => {
    if (isSecond) return;
    input.current?.focus({ preventScroll: true });
    input.current?.select();
  }, [subject]);
  const type = (text: string) => {
    setTypedFor(subject);
    onChange(text);
  };
  return (
    <div className={style.entry}>
      {!hidesLabel && (
        <label className={style.label} htmlFor={id}>
          {label}
        </label>
      )}
      {head}
      {frame(
        <input
          ref={input}
          id={id}
          className={style.sum}
          aria-label={hidesLabel ? label : undefined}
          value={value}
          placeholder={placeholder}
          inputMode="none"
          autoComplete="off"
          data-typed="numbers"
          data-awaits-keys
          onChange={({ target }) => type(withoutThousands(target.value))}
          onFocus={({ target }) => {
            target.select();
            onFocus?.();
          }}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return;
            event.preventDefault();
            onEnter?.();
          }}
        />,
      )}
      <div className={style.pad}>
        {served ? (
          <NumericPad {...served} />
        ) : (
          <NumericPad value={typedFor === subject ? value : ''} onChange={type} integerOnly={integerOnly ?? false} />
        )}
      </div>
      {hint && <p className={style.hint}>{hint}</p>}
      <div className={style.next}>{children}</div>
    </div>
  );
}
