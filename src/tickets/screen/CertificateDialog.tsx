import { Award } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf, statusOf } from '../../service/apiFailure.ts';
import { sendChoice } from '../../service/openChoices.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './CertificateDialog.module.css';

const REFUSALS: Readonly<Record<string, string>> = {
  invalid_email: 'cert_err_email',
  email_required: 'cert_err_email',
  not_found: 'cert_err_not_found',
  jewelry_mode_required: 'purchase_err_jewelry_only',
};

function refusalKey(error: unknown): string {
  const code = errorCodeOf(error) ?? '';
  if (statusOf(error) === 404 && !code) return 'server_update_required';
  return (Object.hasOwn(REFUSALS, code) && REFUSALS[code]) || 'error';
}

/** Whether the certificate is on its way; says how it ended. */
async function sendCertificate(orderId: string, orderItemId: string, email: string): Promise<boolean> {
  const { t, language } = useLanguageStore.getState();
  if (!orderItemId) {
    showAlert(t('error'), t('cert_no_items'));
    return false;
  }
  try {
    const body = { orderItemId, email: email.trim(), lang: language };
    const path = `/pos/orders/${orderId}/certificate-email`;
    // Pressed again after a lost answer, it must not give the piece a second number.
    const { data } = await sendChoice(path, body, (headers) =>
      api.post<{ certificateNumber?: string } | null>(path, body, { headers }),
    );
    showToast(`${t('cert_sent')} ${textOf(data?.certificateNumber)}`.trim(), { long: true });
    return true;
  } catch (error) {
    showAlert(t('error'), t(refusalKey(error)));
    return false;
  }
}

const nameOf = ({ quantity, productName, serialNumber }: OrderLine): string =>
  `${quantity}× ${productName}${serialNumber ? ` · SN ${serialNumber}` : ''}`;

interface Props {
  receipt: OrderRecord;
  onClose: () => void;
}

/** Sends a customer the certificate of a piece of jewellery. */
export function CertificateDialog({ receipt, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const items = (receipt.items ?? []).filter(({ productId }) => productId);
  const [chosen, setChosen] = useState(textOf(items[0]?.id));
  const [email, setEmail] = useState(receipt.customerEmail ?? '');
  const [sending, setSending] = useState(false);
  const send = async () => {
    setSending(true);
    const sent = await sendCertificate(receipt.id, chosen, email);
    setSending(false);
    if (sent) onClose();
  };
  return (
    <Dialog
      title={t('cert_title')}
      icon={Award}
      onClose={onClose}
      footer={<FormButtons label={t('cert_send')} busy={sending} onConfirm={send} onCancel={onClose} />}
    >
      <Field label={t('cert_item_label')}>
        <div className={style.items}>
          {items.map((item) => (
            <Choice
              key={item.id}
              label={nameOf(item)}
              mark="radio"
              chosen={item.id === chosen}
              onPress={() => setChosen(textOf(item.id))}
            />
          ))}
        </div>
      </Field>
      <Field label={t('cert_email_label')}>
        <TextInput value={email} onChange={setEmail} keyboard="email" placeholder="name@example.ch" />
      </Field>
    </Dialog>
  );
}
