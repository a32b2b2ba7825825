import { useLanguageStore } from '../../i18n/languageStore.ts';
import { orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { DialogAmount } from '../DialogAmount.tsx';
import { closeVoid, doStorno, useVoidStore } from './doStorno.ts';

/** Cancels a receipt that nobody has paid. */
export function VoidDialog() {
  const t = useLanguageStore((state) => state.t);
  const { order, reason, busy } = useVoidStore();
  if (!order) return null;
  return (
    <Dialog
      title={`${t('tab_storno')} — ${orderDisplayNumber(order)}`}
      actions={<DialogAmount cents={order.totalCents ?? 0} />}
      onClose={closeVoid}
      footer={
        <FormButtons
          label={t('tab_storno')}
          disabled={!reason.trim()}
          busy={busy}
          onConfirm={doStorno}
          onCancel={closeVoid}
        />
      }
    >
      <Field label={t('refund_reason')} hint={t('tickets_storno_unpaid_hint')} required>
        <TextInput
          value={reason}
          onChange={(typed) => useVoidStore.setState({ reason: typed })}
          placeholder={t('refund_reason')}
          lines={3}
        />
      </Field>
    </Dialog>
  );
}
