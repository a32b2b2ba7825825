import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './CancelDialog.module.css';
import type { Cancellation } from './cancellation.ts';
import { moneyText } from './purchase.ts';

interface Props {
  cancellation: Cancellation;
  currency: string;
  onClose: () => void;
}

/** Nobody cancels a purchase without saying why. */
export function CancelDialog({ cancellation, currency, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { reason, busy } = useStore(cancellation.store);
  const { purchaseNumber, totalCents } = cancellation.purchase;
  return (
    <Dialog
      title={t('purchase_cancel_title')}
      onClose={onClose}
      footer={
        <>
          <Button main onPress={onClose}>
            {t('cancel')}
          </Button>
          <Button kind="danger" main busy={busy} onPress={() => void cancellation.doCancel()}>
            {t('purchase_cancel')}
          </Button>
        </>
      }
    >
      <div className={style.question}>
        <p>
          <b>
            {purchaseNumber} · {moneyText(totalCents, currency)}
          </b>
        </p>
        <p>{t('purchase_cancel_msg')}</p>
        <Field label={t('purchase_cancel_reason')} inside>
          <TextInput value={reason} onChange={cancellation.type} autoFocus />
        </Field>
      </div>
    </Dialog>
  );
}
