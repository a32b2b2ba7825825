/*
 * Lists the sidebar's entries in a dialog with keys to move each up or down. It holds no order of
 * its own: a press reports the row's index and direction, and the new order shows once the parent
 * passes changed entries. Moves therefore take effect at once, and closing has nothing to save or
 * discard.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './NavOrderModal.module.css';

interface Props {
  visible: boolean;
  onClose: () => void;
  /** In the order of the sidebar. */
  entries: readonly { key: string; label: string }[];
  /** Moves a row by one place: -1 up, +1 down. */
  onMove: (index: number, step: -1 | 1) => void;
  /**
   * Does not close the dialog; the parent decides what the order goes back to.
   */
  onReset: () => void;
}

/** Changes the order of the sidebar. */
export function NavOrderModal({ visible, onClose, entries, onMove, onReset }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Stands after the hook, because React needs the same hooks to run in every render, visible or
  // not.
  if (!visible) return null;
  // With three entries, up is disabled at index 0 and down at index 2, so onMove gets no step past
  // either end. A single entry has both disabled.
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
        {entries.map(({ key, label }, index) => (
          <li key={key}>
            <span>{index + 1}.</span>
            <strong>{label}</strong>
            <Button label={`${t('nav_move_up')}: ${label}`} disabled={index === 0} onPress={() => onMove(index, -1)}>
              ▲
            </Button>
            <Button
              label={`${t('nav_move_down')}: ${label}`}
              disabled={index === entries.length - 1}
              onPress={() => onMove(index, 1)}
            >
              ▼
            </Button>
          </li>
        ))}
      </ol>
    </Dialog>
  );
}
