import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, typedAmountCents } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { SumEntry } from '../../ui/fields/SumEntry.tsx';

interface Props {
  title: string;
  /** Stands there already; the first key types over it. */
  expectedCents?: number;
  onConfirm: (cents: number) => void;
  onClose: () => void;
}

/** Somebody types what is to be paid now. */
export function AmountDialog({ title, expectedCents, onConfirm, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [typed, setTyped] = useState(expectedCents ? formatFrancs(expectedCents) : '');
  const cents = typedAmountCents(typed);
  const confirm = () => {
    if (cents > 0) onConfirm(cents);
  };
  return (
    <Dialog title={title} size="sum" onClose={onClose}>
      <SumEntry label={title} hidesLabel value={typed} onChange={setTyped} onEnter={confirm}>
        <Button main onPress={onClose}>
          {t('cancel')}
        </Button>
        <Button main kind="primary" disabled={cents <= 0} onPress={confirm}>
          {t('confirm')}
        </Button>
      </SumEntry>
    </Dialog>
  );
}
