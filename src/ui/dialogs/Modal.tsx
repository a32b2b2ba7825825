import clsx from 'clsx';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { openLayer } from './dialogStack.ts';
import style from './Modal.module.css';
import { useSettled } from './useSettled.ts';

interface Props {
  label: string;
  className?: string | undefined;
  /** Lies above all dialogs, also those that open after it. */
  alert?: boolean;
  /** Read out like an alert, but it lies where it was opened. */
  announced?: boolean;
  /** Escape. Absent: only its buttons close it. */
  onClose?: (() => void) | undefined;
  /** A tap beside it closes it too. */
  closesBeside?: boolean;
  /** Nobody has tapped for it: it takes no tap until it has been in sight for a moment. */
  comesByItself?: boolean;
  children: ReactNode;
}

/** The bare frame under every dialog: `Dialog` for most, this one for those with a form of their own. */
export function Modal({
  label,
  className,
  alert = false,
  announced,
  onClose,
  closesBeside,
  comesByItself = false,
  children,
}: Props) {
  const isSettled = useSettled(comesByItself);
  const ref = useRef<HTMLDialogElement>(null);
  const close = useRef(onClose);
  useLayoutEffect(() => {
    close.current = isSettled ? onClose : undefined;
  });
  useLayoutEffect(() => {
    const dialog = ref.current;
    if (!dialog) return;
    const leave = openLayer({ dialog, alert, escape: () => close.current?.() });
    let pressedBeside = false;
    const isBeside = ({ target, clientX, clientY }: MouseEvent) => {
      const { left, right, top, bottom } = dialog.getBoundingClientRect();
      return target === dialog && (clientX < left || clientX > right || clientY < top || clientY > bottom);
    };
    const press = (event: PointerEvent) => {
      pressedBeside = isBeside(event);
    };
    const release = (event: MouseEvent) => {
      if (pressedBeside && isBeside(event)) close.current?.();
    };
    if (closesBeside) {
      dialog.addEventListener('pointerdown', press);
      dialog.addEventListener('click', release);
    }
    return () => {
      leave();
      dialog.removeEventListener('pointerdown', press);
      dialog.removeEventListener('click', release);
    };
  }, [alert, closesBeside]);
  return (
    <dialog
      ref={ref}
      className={clsx(style.modal, !isSettled && style.coming, className)}
      role={alert || announced ? 'alertdialog' : undefined}
      aria-label={label}
      {...{ closedby: 'none' }}
    >
      {children}
    </dialog>
  );
}
