import { ArrowLeft, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './PrinterDialog.module.css';

interface Props {
  title: string;
  onBack?: (() => void) | undefined;
  onClose: () => void;
  /** Beside the title. */
  progress?: ReactNode;
  /** What stands between head and foot, and the foot. */
  children: ReactNode;
}

/** The frame in which a printer is set up and changed: of one size, whatever it shows. */
export function PrinterDialog({ title, onBack, onClose, progress, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <Modal label={title} className={style.dialog} onClose={onClose}>
      <header className={style.head}>
        {onBack && <IconButton icon={ArrowLeft} label={t('back')} quiet onPress={onBack} />}
        <h2>{title}</h2>
        {progress}
        <IconButton icon={X} label={t('close')} quiet onPress={onClose} />
      </header>
      {children}
    </Modal>
  );
}
