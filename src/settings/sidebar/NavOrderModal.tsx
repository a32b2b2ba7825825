/*
 * Shows the sidebar's entries as a numbered list with arrows that move a row up or down. It keeps
 * no order of its own: a press reports index and step through onMove, and the new order comes back
 * in entries. Its only state is which row was moved last.
 */
import clsx from 'clsx';
import { ArrowDown, ArrowUp, type LucideIcon } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './NavOrderModal.module.css';

/**
 * The caller owns both the order and the visibility; the modal only asks for changes to them.
 */
interface Props {
  visible: boolean;
  onClose: () => void;
  /** In the order of the sidebar. */
  entries: readonly { key: string; label: string; Icon?: LucideIcon | undefined }[];
  /** Moves a row by one place: -1 up, +1 down. */
  onMove: (index: number, step: -1 | 1) => void;
  onReset: () => void;
}

/** Changes the order of the sidebar. */
export const NavOrderModal = ({ visible, ...props }: Props) => visible && <NavOrder {...props} />;

/**
 * Apart from the wrapper so that closing unmounts it: the mark on the moved row is gone at the
 * next opening.
 */
function NavOrder({ onClose, entries, onMove, onReset }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  /** Stays marked, so that the eye finds it again. */
  const [moved, setMoved] = useState('');
  // The first row's up arrow and the last row's down arrow are disabled, so no step leads out of
  // the list.
  const move = (index: number, step: -1 | 1) => {
    // Keeps the key, not the index. In A, B, C, moving index 1 up puts B at index 0, and the mark
    // has to go along with B.
    setMoved(entries[index]?.key ?? '');
    onMove(index, step);
  };
  return (
    <Dialog
      title={t('nav_order_title')}
      subtitle={t('nav_order_hint')}
      onClose={onClose}
      footer={
        <>
          <Button main onPress={onReset}>
            {t('nav_order_reset')}
          </Button>
          <Button kind="primary" main onPress={onClose}>
            {t('close')}
          </Button>
        </>
      }
    >
      <ol className={style.entries}>
        {entries.map(({ key, label, Icon }, index) => (
          <li key={key} className={clsx(key === moved && style.moved)}>
            <span>{index + 1}.</span>
            {Icon && <Icon />}
            <strong>{label}</strong>
            <IconButton
              icon={ArrowUp}
              label={`${t('nav_move_up')}: ${label}`}
              disabled={index === 0}
              onPress={() => move(index, -1)}
            />
            <IconButton
              icon={ArrowDown}
              label={`${t('nav_move_down')}: ${label}`}
              disabled={index === entries.length - 1}
              onPress={() => move(index, 1)}
            />
          </li>
        ))}
      </ol>
    </Dialog>
  );
}
