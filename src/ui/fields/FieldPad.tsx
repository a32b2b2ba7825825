import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import style from './FieldPad.module.css';
import keypad from './Keypad.module.css';
import { KeypadKeys } from './KeypadKeys.tsx';
import { typeInField } from './keypadText.ts';

/** Changes what stands before the cursor, as typing does: the field hears of it, keeps the focus, and may refuse. */
function edit(input: HTMLInputElement, change: (before: string, selected: boolean) => string): void {
  const from = input.selectionStart ?? input.value.length;
  const to = input.selectionEnd ?? from;
  const before = change(input.value.slice(0, from), from !== to);
  const length = before.length + input.value.length - to;
  if (input.maxLength >= 0 && length > input.maxLength && length > input.value.length) return;
  if (document.activeElement !== input) input.focus({ preventScroll: true });
  input.setRangeText(before, 0, to, 'end');
  input.setSelectionRange(before.length, before.length);
  input.dispatchEvent(new Event('input', { bubbles: true }));
}

interface Props {
  input: HTMLInputElement;
  integerOnly: boolean;
  onLeave: () => void;
}

function FieldPad({ input, integerOnly, onLeave }: Props) {
  const dialog = input.closest('dialog');
  const leave = useRef(onLeave);
  useLayoutEffect(() => {
    leave.current = onLeave;
  });
  useEffect(() => {
    // Buttons may take the focus: a pad that went then would move what is being pressed.
    const focus = ({ target }: FocusEvent) => {
      if (target !== input && target instanceof Element && target.matches('input, textarea, select')) leave.current();
    };
    const tap = () => {
      if (!dialog && document.activeElement !== input) leave.current();
    };
    document.addEventListener('focusin', focus);
    document.addEventListener('click', tap);
    input.scrollIntoView({ block: 'nearest' });
    return () => {
      document.removeEventListener('focusin', focus);
      document.removeEventListener('click', tap);
    };
  }, [input, dialog]);
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus where it is
    <div className={`${keypad.keypad} ${style.pad}`} onMouseDown={(event) => event.preventDefault()}>
      <KeypadKeys
        integerOnly={integerOnly}
        untabbed
        onKey={(key) => edit(input, (before) => typeInField(before, key, integerOnly))}
        onDelete={() => edit(input, (before, selected) => (selected ? before : before.slice(0, -1)))}
        onClear={() => {
          input.select();
          edit(input, () => '');
        }}
      />
    </div>,
    dialog ?? document.body,
  );
}

/**
 * The register's own keypad for fields that take numbers, since many terminals have no keyboard and that of a tablet
 * covers half the screen. It stands beside the dialog, which leaves the room for it from the start, so that nothing moves.
 */
export function useFieldPad(frame: RefObject<HTMLElement | null>, takesNumbers: boolean, integerOnly: boolean) {
  const [input, setInput] = useState<HTMLInputElement | null>(null);
  useLayoutEffect(() => {
    if (takesNumbers) frame.current?.closest('dialog')?.setAttribute('data-pad', '');
  }, [frame, takesNumbers]);
  return {
    open: (field: HTMLInputElement) => setInput(takesNumbers ? field : null),
    pad: takesNumbers && input && <FieldPad input={input} integerOnly={integerOnly} onLeave={() => setInput(null)} />,
  };
}
