import { type ReactNode, useEffect, useRef } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { PadKind } from './FieldPad.tsx';
import { HexKeys } from './HexKeys.tsx';
import keypad from './Keypad.module.css';
import { KeypadKeys } from './KeypadKeys.tsx';
import { typeInField } from './keypadText.ts';
import style from './SumEntry.module.css';
import { emptyField, typeIntoField } from './typeIntoField.ts';

interface Props {
  /** The keys: with a point where one of the fields takes an amount. */
  keys: PadKind;
  /** Francs that are typed with one tap. */
  quickAmounts?: number[];
  /** Above the keypad: a `Field` with a `PadField`. Others may stand elsewhere in the dialog. */
  field: ReactNode;
  /** The buttons below; the last one is the next step. */
  children: ReactNode;
}

/** The side of a dialog on which something is typed: one keypad for all its fields, and the next step beneath. */
export function PadEntry({ keys, quickAmounts = [], field, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  const pad = useRef<HTMLDivElement>(null);
  const last = useRef<HTMLInputElement>(null);
  useEffect(() => {
    const dialog = pad.current?.closest('dialog');
    const note = ({ target }: Event) => {
      if (target instanceof HTMLInputElement && target.dataset.padField) last.current = target;
    };
    last.current ??= dialog?.querySelector<HTMLInputElement>('[data-pad-field]:focus') ?? null;
    dialog?.addEventListener('focusin', note);
    return () => dialog?.removeEventListener('focusin', note);
  }, []);

  /** A tap on a button takes the outline away, but not what is being typed. */
  const withField = (type: (input: HTMLInputElement) => void) => {
    const input = last.current?.isConnected
      ? last.current
      : pad.current?.parentElement?.querySelector<HTMLInputElement>('[data-pad-field]');
    if (input && !input.readOnly) type(input);
  };
  const press = {
    onKey: (key: string) =>
      withField((input) => {
        const isAmount = input.dataset.padField === 'decimal';
        if (key !== '.' || isAmount) typeIntoField(input, (before) => typeInField(before, key, !isAmount));
      }),
    onDelete: () =>
      withField((input) => typeIntoField(input, (before, selected) => (selected ? before : before.slice(0, -1)))),
    onClear: () => withField(emptyField),
  };
  const typeAmount = (francs: number) =>
    withField((input) => {
      input.select();
      typeIntoField(input, () => francs.toFixed(2));
    });
  return (
    <div className={style.entry}>
      {field}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is */}
      <div ref={pad} className={style.pad} onMouseDown={(event) => event.preventDefault()}>
        <div className={keypad.keypad}>
          {quickAmounts.length > 0 && (
            <div className={keypad.quick}>
              {quickAmounts.map((francs) => (
                <button key={francs} type="button" tabIndex={-1} onClick={() => typeAmount(francs)}>
                  {francs}
                </button>
              ))}
              <button
                type="button"
                className={keypad.clear}
                tabIndex={-1}
                aria-label={t('clear_all')}
                onClick={press.onClear}
              >
                C
              </button>
            </div>
          )}
          {keys === 'hex' ? (
            <HexKeys {...press} />
          ) : (
            <KeypadKeys integerOnly={keys === 'numeric'} untabbed {...press} />
          )}
        </div>
      </div>
      <div className={style.next}>{children}</div>
    </div>
  );
}
