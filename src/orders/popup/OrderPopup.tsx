import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { clockTime } from '../../i18n/clockTime.ts';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import { KitchenReadyPopup } from '../kitchenReady/KitchenReadyPopup.tsx';
import style from './OrderPopup.module.css';
import { useRaisedWindow } from './useRaisedWindow.ts';

interface Props {
  label: string;
  className?: string | undefined;
  /** What has happened, in a word, and when. */
  flag: string;
  time: string | number | null | undefined;
  /** Stands between the two. */
  aside?: string | undefined;
  announced?: boolean;
  /** The answers; the last one takes the most room. */
  footer: ReactNode;
  children: ReactNode;
}

/**
 * The frame of what staff have to answer about an order from outside, whatever they are doing: above the lock too, and of
 * one height, so that the answer stays under the thumb.
 */
export function OrderPopup({ label, className, flag, time, aside, announced, footer, children }: Props) {
  const raised = useRaisedWindow();
  return (
    <Modal key={raised} label={label} className={clsx(style.popup, className)} announced={announced} comesByItself>
      <header className={style.head}>
        <b>{flag}</b>
        <span>{aside}</span>
        <time>{clockTime(time)}</time>
      </header>
      {children}
      <footer className={style.foot}>{footer}</footer>
      <KitchenReadyPopup />
    </Modal>
  );
}

interface Label {
  text: string | null | undefined | false;
  icon?: LucideIcon | undefined;
  /** For a time to come. */
  later?: boolean;
}

/** What staff go by: how the order leaves the house, its table, its customer. Empty ones are left out. */
export const OrderLabels = ({ items }: { items: Label[] }) => (
  <p className={style.labels}>
    {items.map(
      ({ text, icon: Icon, later }, at) =>
        text && (
          // biome-ignore lint/suspicious/noArrayIndexKey: labels may repeat, and are only shown
          <b key={at} className={clsx(later && style.later)}>
            {Icon && <Icon />}
            <span>{text}</span>
          </b>
        ),
    )}
  </p>
);
