import clsx from 'clsx';
import { useFieldInput } from './Field.tsx';
import type { PadKind } from './FieldPad.tsx';
import { withoutThousands } from './keypadText.ts';
import style from './PadField.module.css';

interface Props {
  value: string;
  onChange: (text: string) => void;
  /** "decimal": an amount; "numeric": a PIN; "hex": the number of a card. */
  kind: PadKind;
  placeholder?: string | undefined;
  /** Shows dots. Browsers take it for no password, and offer nobody to keep it. */
  secret?: boolean | undefined;
  maxLength?: number | undefined;
  autoFocus?: boolean | undefined;
  readOnly?: boolean | undefined;
  onEnter?: (() => void) | undefined;
}

/** A field for the one keypad of its dialog, which types into the field that has the outline. */
export function PadField({
  value,
  onChange,
  kind,
  placeholder,
  secret,
  maxLength,
  autoFocus,
  readOnly,
  onEnter,
}: Props) {
  return (
    <input
      {...useFieldInput()}
      type="text"
      className={clsx(style.field, style[kind], secret && style.secret)}
      value={value}
      placeholder={placeholder}
      maxLength={maxLength}
      readOnly={readOnly}
      inputMode="none"
      autoComplete="off"
      autoCapitalize="characters"
      spellCheck={false}
      data-pad-field={kind}
      data-typed={kind === 'decimal' ? 'numbers' : 'codes'}
      data-awaits-keys={kind === 'hex' || undefined}
      data-autofocus={autoFocus || undefined}
      onChange={({ target }) => onChange(kind === 'decimal' ? withoutThousands(target.value) : target.value)}
      onFocus={({ target }) => target.select()}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || !onEnter) return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}
