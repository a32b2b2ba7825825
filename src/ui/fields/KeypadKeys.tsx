import { Delete } from 'lucide-react';
import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after, type Stop } from '../../platform/clock.ts';
import style from './Keypad.module.css';

const LONG_PRESS_MS = 500;

interface Props {
  /** A digit or the point. */
  onKey: (key: string) => void;
  onDelete: () => void;
  onClear: () => void;
  /** With a clear key in place of the point. */
  integerOnly: boolean;
  disabled?: boolean;
  /** Out of reach of the Tab key, for whoever types on a keyboard anyway. */
  untabbed?: boolean;
}

/** The twelve keys of every keypad. They hold no text and say only what was pressed. */
export function KeypadKeys({ onKey, onDelete, onClear, integerOnly, disabled = false, untabbed }: Props) {
  const t = useLanguageStore((state) => state.t);
  const shared = { type: 'button', disabled, tabIndex: untabbed ? -1 : undefined } as const;
  const typingKey = (key: string) => (
    <button key={key} {...shared} {...onTouch(() => onKey(key))}>
      {key}
    </button>
  );
  return (
    <div className={style.keys}>
      {['1', '2', '3', '4', '5', '6', '7', '8', '9'].map(typingKey)}
      {integerOnly ? (
        <button {...shared} className={style.clear} aria-label={t('clear_all')} onClick={onClear}>
          C
        </button>
      ) : (
        typingKey('.')
      )}
      {typingKey('0')}
      <DeleteKey {...shared} label={t('delete')} onPress={onDelete} onLongPress={onClear} />
    </div>
  );
}

/** Reacts when the finger lands: two thumbs that overlap while typing would lose a digit with clicks alone. */
export const onTouch = (press: () => void) => ({
  onPointerDown: ({ button }: PointerEvent) => {
    if (button === 0) press();
  },
  // From the keyboard or a screen reader.
  onClick: ({ detail }: MouseEvent) => {
    if (detail === 0) press();
  },
});

interface DeleteKeyProps {
  type: 'button';
  label: string;
  disabled: boolean;
  tabIndex: number | undefined;
  onPress: () => void;
  onLongPress: () => void;
}

/** Deletes one, or all when it is held. */
export function DeleteKey({ label, disabled, onPress, onLongPress, ...shared }: DeleteKeyProps) {
  const stop = useRef<Stop>(undefined);
  const wasLong = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a key that is held while the pad gets disabled does nothing
  useEffect(() => () => stop.current?.(), [disabled]);
  const release = () => stop.current?.();
  return (
    <button
      {...shared}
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
