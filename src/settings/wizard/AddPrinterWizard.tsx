/*
 * Shows the dialog that takes a new printer from the choice of connection through the search to
 * its settings. One store made by createPrinterWizard holds the state for all three steps; the
 * step components read it and call its actions, and the store's step field decides which of them
 * is rendered.
 */
import clsx from 'clsx';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { PrinterDialog } from '../printers/PrinterDialog.tsx';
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
  // Hiding unmounts Wizard, and its store goes with it; this is what makes the next opening start
  // with empty fields.
  return visible ? <Wizard {...props} /> : null;
}

const STEPS = ['connection', 'discover', 'configure'] as const;

function Wizard({ onClose, categories }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  // The initialiser runs once per mount, so re-rendering keeps the same store, and the onClose of
  // the first render is the one it calls.
  const [store] = useState(() => createPrinterWizard(onClose));
  const wizard = useStore(store);
  // Position 0, 1 or 2: at 1 the first two numbers are marked as passed, and the back button
  // exists from 1 on.
  const at = STEPS.indexOf(wizard.step);
  const progress = (
    <ol className={style.steps}>
      {STEPS.map((step, index) => (
        <li key={step} className={clsx(index <= at && style.passed)} aria-current={index === at ? 'step' : undefined}>
          {index + 1}
        </li>
      ))}
    </ol>
  );
  return (
    <PrinterDialog
      title={t('printer_add_title')}
      onBack={at > 0 ? wizard.back : undefined}
      onClose={wizard.close}
      progress={progress}
    >
      {wizard.step === 'connection' && <ConnectionStep wizard={wizard} />}
      {wizard.step === 'discover' && <DiscoverStep wizard={wizard} />}
      {wizard.step === 'configure' && <ConfigureStep wizard={wizard} categories={categories} />}
    </PrinterDialog>
  );
}
