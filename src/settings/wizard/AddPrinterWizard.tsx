import clsx from 'clsx';
import { ArrowLeft, X } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import type { PrinterCategory } from '../printers/printerCategories.ts';
import style from './AddPrinterWizard.module.css';
import { ConfigureStep } from './ConfigureStep.tsx';
import { ConnectionStep } from './ConnectionStep.tsx';
import { DiscoverStep } from './DiscoverStep.tsx';
import { createPrinterWizard } from './printerWizard.ts';

interface Props {
  visible: boolean;
  onClose: () => void;
  categories: PrinterCategory[];
}

/** Leads a printer into the register in three steps. It begins anew each time. */
export function AddPrinterWizard({ visible, ...props }: Props) {
  return visible ? <Wizard {...props} /> : null;
}

const STEPS = ['connection', 'discover', 'configure'] as const;

function Wizard({ onClose, categories }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  const [store] = useState(() => createPrinterWizard(onClose));
  const wizard = useStore(store);
  const at = STEPS.indexOf(wizard.step);
  return (
    <Modal label={t('printer_add_title')} className={style.wizard} onClose={wizard.close}>
      <header className={style.head}>
        {at > 0 && <IconButton icon={ArrowLeft} label={t('back')} quiet onPress={wizard.back} />}
        <h2>{t('printer_add_title')}</h2>
        <ol className={style.steps}>
          {STEPS.map((step, index) => (
            <li
              key={step}
              className={clsx(index <= at && style.passed)}
              aria-current={index === at ? 'step' : undefined}
            >
              {index + 1}
            </li>
          ))}
        </ol>
        <IconButton icon={X} label={t('close')} quiet onPress={wizard.close} />
      </header>
      {wizard.step === 'connection' && <ConnectionStep wizard={wizard} />}
      {wizard.step === 'discover' && <DiscoverStep wizard={wizard} />}
      {wizard.step === 'configure' && <ConfigureStep wizard={wizard} categories={categories} />}
    </Modal>
  );
}
