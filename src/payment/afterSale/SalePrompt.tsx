import { type ReactNode, useState } from 'react';
import { Button } from '../../ui/Button.tsx';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { SaleOutcome } from './SaleOutcome.tsx';
import { SaleStep } from './SaleStep.tsx';

interface Props {
  title: string;
  skipLabel: string;
  confirmLabel: string;
  /** Something usable was typed. */
  ready: boolean;
  /** It needs the room in which the change would stand large. */
  tall?: boolean;
  onSkip: () => void;
  onConfirm: () => Promise<void>;
  children: (confirm: () => void) => ReactNode;
}

/** Asks for something that belongs to the sale, and lets the cashier go on without it at any time. */
export function SalePrompt(props: Props) {
  const { title, skipLabel, confirmLabel, ready, tall = false, onSkip, onConfirm, children } = props;
  const changeCents = useAfterSaleStore(({ sale }) => sale?.changeCents);
  const [busy, setBusy] = useState(false);
  const confirm = async () => {
    if (busy || !ready) return;
    setBusy(true);
    await onConfirm();
    setBusy(false);
  };
  return (
    <SaleStep
      title={title}
      onSkip={onSkip}
      next={
        <>
          <Button main onPress={onSkip}>
            {skipLabel}
          </Button>
          <Button kind="primary" main busy={busy} disabled={!ready} onPress={confirm}>
            {busy ? '…' : confirmLabel}
          </Button>
        </>
      }
    >
      <SaleOutcome changeCents={changeCents} small={tall} />
      {children(confirm)}
    </SaleStep>
  );
}
