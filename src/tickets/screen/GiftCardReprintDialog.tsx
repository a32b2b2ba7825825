import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import type { PrintedVoucher } from '../../printing/layouts/voucherReceipt.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { printVoucher, slipPrinter } from '../slips.ts';

const REFUSALS = ['invalid_owner_password', 'no_giftcards_for_order'];

/** Whether all cards were printed; says how it ended. */
async function doGiftCardReprint(orderId: string, ownerPassword: string): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  try {
    const { data } = await api.post<{ cards?: PrintedVoucher[] } | null>('/pos/vouchers/reprint', {
      orderId,
      ownerPassword,
    });
    if (!slipPrinter()) {
      showAlert(t('error'), t('no_printer'));
      return false;
    }
    for (const card of data?.cards ?? []) await printVoucher(card);
    showAlert(t('success'));
    return true;
  } catch (error) {
    showAlert(t('error'), t(REFUSALS.find((code) => code === errorCodeOf(error)) ?? 'error'));
    return false;
  }
}

interface Props {
  receipt: OrderRecord;
  onClose: () => void;
}

/** Prints the gift cards of a receipt once more. They are worth money, so the owner has to agree. */
export function GiftCardReprintDialog({ receipt, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [password, setPassword] = useState('');
  const [busy, setBusy] = useState(false);
  const print = async () => {
    setBusy(true);
    const printed = await doGiftCardReprint(receipt.id, password);
    setBusy(false);
    if (printed) onClose();
  };
  return (
    <Dialog
      title={`🎁 ${t('giftcard_reprint_owner_pw_title')}`}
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
