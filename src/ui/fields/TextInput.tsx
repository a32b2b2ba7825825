import clsx from 'clsx';
import { Eye, EyeOff, type LucideIcon } from 'lucide-react';
import { type KeyboardEvent, type Ref, useRef, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { IconButton } from '../IconButton.tsx';
import { useFieldInput } from './Field.tsx';
import { hasPad, type PadKind, useFieldPad } from './FieldPad.tsx';
import { withoutThousands } from './keypadText.ts';
import style from './TextInput.module.css';

interface Props {
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  /**
   * The on-screen keyboard. "numeric" (digits), "decimal" (amounts, weights, addresses of devices) and "date" bring the
   * register's own keypad, beside the dialog, and so does "hex" (numbers of cards); "email" and "url" also keep capitals
   * and corrections away.
   */
  keyboard?: 'text' | 'email' | 'url' | 'tel' | 'search' | PadKind;
  /** For codes: the on-screen keyboard writes capitals. For "names", each word begins with one. */
  capitals?: boolean | 'names';
  /** Part of somebody's name or address: the browser must not offer what it knows of the last customer. */
  ofPerson?: boolean;
  /**
   * A scanner types into it: a scan takes the place of what stood there, and its Enter confirms. In all other fields that
   * Enter does nothing.
   */
  codes?: boolean;
  /** Takes what is typed or scanned while no field has the focus; with `codes` also when something stands there. */
  awaitsKeys?: boolean;
  /** Hides what is typed, with a button that shows it. Browsers take it for no password, and offer nobody to keep it. */
  secret?: boolean;
  autoFocus?: boolean;
  /** Name for screen readers where no `Field` is around it, or several inputs share one. */
  label?: string;
  icon?: LucideIcon;
  /** For the one amount of a form. What stands in it is typed over. */
  large?: boolean;
  /** What stands in it is typed over. */
  typedOver?: boolean;
  /** More than one: a field for longer texts. */
  lines?: number;
  /** A field of one line that grows with longer texts. */
  grows?: boolean;
  maxLength?: number;
  disabled?: boolean;
  onEnter?: () => void;
  /** What the on-screen keyboard writes on its Enter key. */
  enterKey?: 'search';
  onBlur?: () => void;
  /** Of a field with one line. */
  ref?: Ref<HTMLInputElement>;
}

export function TextInput({
  value,
  onChange,
  placeholder,
  keyboard = 'text',
  capitals,
  ofPerson,
  codes,
  awaitsKeys,
  secret,
  autoFocus,
  label,
  icon: Icon,
  large,
  typedOver = large,
  lines = 1,
  grows,
  maxLength,
  disabled,
  onEnter,
  enterKey,
  onBlur,
  ref,
}: Props) {
  const t = useLanguageStore((state) => state.t);
  const field = useFieldInput(label);
  const [shown, setShown] = useState(false);
  const takesNumbers = keyboard !== 'hex' && hasPad(keyboard);
  const frame = useRef<HTMLSpanElement>(null);
  const { open, pad } = useFieldPad(frame, hasPad(keyboard) ? keyboard : null);
  const plain = capitals === true || secret || keyboard === 'email' || keyboard === 'url';
  const shared = {
    ...field,
    value,
    placeholder,
    autoFocus,
    'data-autofocus': autoFocus || undefined,
    maxLength,
    disabled,
    // Chromium fills in addresses in spite of "off", but not where it does not know the word.
    autoComplete: ofPerson ? 'customer' : 'off',
    autoCapitalize: capitals === 'names' ? 'words' : capitals ? 'characters' : plain ? 'none' : undefined,
    autoCorrect: plain ? 'off' : undefined,
    spellCheck: false,
    enterKeyHint: enterKey,
    onBlur,
    onChange: ({ target }: { target: { value: string } }) =>
      onChange(keyboard === 'decimal' || keyboard === 'date' ? withoutThousands(target.value) : target.value),
  };
  if (lines > 1 || grows)
    return <textarea {...shared} className={clsx(style.input, style.lines, grows && style.grows)} rows={lines} />;
  const pressKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || !onEnter) return;
    event.preventDefault(); // else it goes on to press what has the focus next, such as the button that opened a dialog
    onEnter();
  };
  return (
    <span ref={frame} className={clsx(style.input, large && style.large)}>
      {Icon && <Icon />}
      <input
        {...shared}
        ref={ref}
        type="text"
        className={clsx(secret && !shown && style.secret)}
        inputMode={hasPad(keyboard) ? 'none' : keyboard}
        data-typed={codes ? 'scans' : takesNumbers ? 'numbers' : secret || keyboard === 'hex' ? 'codes' : undefined}
        data-awaits-keys={awaitsKeys}
        onFocus={({ target }) => {
          if (typedOver) target.select();
          open(target);
        }}
        onKeyDown={pressKey}
      />
      {secret && (
        <IconButton
          icon={shown ? EyeOff : Eye}
          label={t(shown ? 'password_hide' : 'password_show')}
          quiet
          onPress={() => setShown(!shown)}
        />
      )}
      {!disabled && pad}
    </span>
  );
}
