import { type ReactNode, useState } from 'react';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/Dialog.tsx';
import style from './SalePrompt.module.css';

interface Props {
  title: string;
  hint: string;
  skipLabel: string;
  confirmLabel: string;
  /** Something usable was typed; until then, skipping is the next step. */
  ready: boolean;
  onSkip: () => void;
  onConfirm: () => Promise<void>;
  children: (confirm: () => void) => ReactNode;
}

/** Asks for something that belongs to the sale, and lets the cashier go on without it at any time. */
export function SalePrompt({ title, hint, skipLabel, confirmLabel, ready, onSkip, onConfirm, children }: Props) {
  const [busy, setBusy] = useState(false);
  const confirm = async () => {
    if (busy || !ready) return;
    setBusy(true);
    await onConfirm();
    setBusy(false);
  };
  return (
    <Dialog
      title={title}
      subtitle={hint}
      onClose={onSkip}
      footer={
        <div className={style.keys}>
          <Button kind={ready ? 'secondary' : 'primary'} main onPress={onSkip}>
            {skipLabel}
          </Button>
          <Button kind="primary" main busy={busy} disabled={!ready} onPress={confirm}>
            {busy ? '…' : confirmLabel}
          </Button>
        </div>
      }
    >
      {children(confirm)}
    </Dialog>
  );
}
