import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import { type PointerEvent, type ReactNode, useRef, useState } from 'react';
import style from './SwipeRow.module.css';

/** From here on the row follows the finger; before, it may still be a tap or a scroll. */
const START = 20;
const FULL = 96;

interface Props {
  icon: LucideIcon;
  /** What the action does: "Entfernen". */
  label: string;
  /** As soon as the action lies fully open, or when its button is pressed. */
  onAction: () => void;
  children: ReactNode;
}

/** A row of a list that uncovers an action at its right when it is dragged to the left. */
export function SwipeRow({ icon: Icon, label, onAction, children }: Props) {
  const [shift, setShift] = useState(0);
  const from = useRef<{ x: number; y: number; dragging: boolean } | undefined>(undefined);
  const end = () => {
    from.current = undefined;
    setShift(0);
  };
  const move = (event: PointerEvent<HTMLElement>) => {
    const start = from.current;
    if (!start) return;
    const left = start.x - event.clientX;
    if (!start.dragging) {
      if (left < START || left < Math.abs(event.clientY - start.y)) return;
      start.dragging = true;
      event.currentTarget.setPointerCapture(event.pointerId);
    }
    if (left - START < FULL) return setShift(Math.max(0, left - START));
    end();
    onAction();
  };
  return (
    <div className={style.swipe}>
      <button
        type="button"
        className={clsx(style.action, shift > 0 && style.seen)}
        aria-label={label}
        onClick={onAction}
      >
        <Icon />
        {label}
      </button>
      <div
        className={clsx(style.content, shift > 0 && style.dragging)}
        style={shift ? { transform: `translateX(${-shift}px)` } : undefined}
        onPointerDown={(event) => {
          // What a dialog hears that was opened here comes by as well.
          const isHere = event.currentTarget.contains(event.target as Node);
          if (isHere && event.isPrimary) from.current = { x: event.clientX, y: event.clientY, dragging: false };
        }}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
      >
        {children}
      </div>
    </div>
  );
}
