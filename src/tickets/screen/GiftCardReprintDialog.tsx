import { Gift } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { doGiftCardReprint, useGiftCardReprint } from './giftCardReprint.ts';

interface Props {
  receipt: OrderRecord;
  onClose: () => void;
}

/** Prints the gift cards of a receipt once more. They are worth money, so the owner has to agree. */
export function GiftCardReprintDialog({ receipt, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [password, setPassword] = useState('');
  const busy = useGiftCardReprint((state) => state.busy);
  const print = async () => {
    if (await doGiftCardReprint(receipt.id, password)) onClose();
  };
  return (
    <Dialog
      title={t('giftcard_reprint_owner_pw_title')}
      icon={Gift}
      onClose={onClose}
      footer={
        <FormButtons
          label={t('giftcard_reprint_button')}
          disabled={!password.trim()}
          busy={busy}
          onConfirm={print}
          onCancel={onClose}
        />
      }
    >
      <Field label={t('password')} hint={t('giftcard_reprint_owner_pw_hint')}>
        <TextInput value={password} onChange={setPassword} placeholder={t('password')} secret autoFocus />
      </Field>
    </Dialog>
  );
}
