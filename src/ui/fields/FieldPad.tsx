import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import style from './FieldPad.module.css';
import { HexKeys } from './HexKeys.tsx';
import keypad from './Keypad.module.css';
import { KeypadKeys } from './KeypadKeys.tsx';
import { typeInField } from './keypadText.ts';
import { emptyField, typeIntoField } from './typeIntoField.ts';

/** What a field takes that has a pad: digits, amounts with a point, days such as "01.03.2027", or the numbers of cards. */
export type PadKind = 'numeric' | 'decimal' | 'date' | 'hex';

export const hasPad = (keyboard: string): keyboard is PadKind =>
  ['numeric', 'decimal', 'date', 'hex'].includes(keyboard);

interface Props {
  input: HTMLInputElement;
  kind: PadKind;
  onLeave: () => void;
}

/** In a dialog that fills the screen: the part over which the keypad may lie. */
const placeIn = (dialog: HTMLDialogElement | null | undefined) => dialog?.querySelector('[data-pad-place]');

function FieldPad({ input, kind, onLeave }: Props) {
  const dialog = input.closest('dialog');
  const pad = useRef<HTMLDivElement>(null);
  const leave = useRef(onLeave);
  useLayoutEffect(() => {
    leave.current = onLeave;
  });
  useEffect(() => {
    // Buttons may take the focus: a pad that went then would move what is being pressed.
    const focus = ({ target }: FocusEvent) => {
      if (target !== input && target instanceof Element && target.matches('input, textarea, select')) leave.current();
    };
    const edge = dialog?.getBoundingClientRect().right ?? Number.POSITIVE_INFINITY;
    const isBeside = (pad.current?.getBoundingClientRect().left ?? 0) >= edge;
    const tap = () => {
      if (!isBeside && document.activeElement !== input) leave.current();
    };
    document.addEventListener('focusin', focus);
    document.addEventListener('click', tap);
    input.scrollIntoView({ block: 'nearest' });
    return () => {
      document.removeEventListener('focusin', focus);
      document.removeEventListener('click', tap);
    };
  }, [input, dialog]);
  const keys = {
    onKey: (key: string) => typeIntoField(input, (before) => typeInField(before, key, kind !== 'decimal')),
    onDelete: () => typeIntoField(input, (before, selected) => (selected ? before : before.slice(0, -1))),
    onClear: () => emptyField(input),
  };
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is
    <div ref={pad} className={`${keypad.keypad} ${style.pad}`} onMouseDown={(event) => event.preventDefault()}>
      {kind === 'hex' ? <HexKeys {...keys} /> : <KeypadKeys integerOnly={kind === 'numeric'} untabbed {...keys} />}
    </div>,
    placeIn(dialog) ?? dialog ?? document.body,
  );
}

/**
 * The register's own keypad for fields that take numbers, since many terminals have no keyboard and that of a tablet
 * covers half the screen. It stands beside the dialog, which leaves the room for it from the start, so that nothing moves.
 */
export function useFieldPad(frame: RefObject<HTMLElement | null>, kind: PadKind | null) {
  const [input, setInput] = useState<HTMLInputElement | null>(null);
  useLayoutEffect(() => {
    const dialog = frame.current?.closest('dialog');
    if (kind && !placeIn(dialog)) dialog?.setAttribute('data-pad', '');
  }, [frame, kind]);
  return {
    open: (field: HTMLInputElement) => setInput(kind ? field : null),
    pad: kind && input && <FieldPad input={input} kind={kind} onLeave={() => setInput(null)} />,
  };
}
