import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { DialogAmount } from '../DialogAmount.tsx';
import style from './RefundDialog.module.css';
import { doRefund } from './refundFlow.ts';
import { hasExternalCardLeg, hasSumUpCardLeg, type RefundMethod } from './refundLegs.ts';
import { giftCardShare, refundableCents } from './refundLines.ts';
import { closeRefund, refundMethodsOf, useRefundStore } from './refundStore.ts';

const LABELS: Readonly<Record<RefundMethod, string>> = {
  CASH: 'cash',
  CARD: 'card',
  GIFTCARD: 'refund_as_giftcard',
  CUSTOMER_CARD: 'ccb_refund_to_card',
};

function hintKey(order: OrderRecord, method: RefundMethod): string {
  if (method === 'CUSTOMER_CARD') return 'ccb_refund_hint';
  if (method === 'GIFTCARD') return 'refund_giftcard_hint';
  if (method === 'CASH') return 'tickets_refund_hint_cash';
  if (hasExternalCardLeg(order)) return 'tickets_refund_hint_ext';
  return hasSumUpCardLeg(order) ? 'tickets_refund_hint_sumup' : 'tickets_refund_hint_card';
}

/** What is said most often needs no keyboard. */
const REASONS = ['refund_reason_mistake', 'refund_reason_complaint'];

interface Props {
  /** Opens the selling screen. */
  toCheckout: () => void;
}

/** Takes back all of a receipt that was not refunded before. */
export function RefundDialog({ toCheckout }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { order, reason, method, isExchange, busy } = useRefundStore();
  if (!order) return null;
  const share = giftCardShare(order);
  const hint = t(hintKey(order, method));
  return (
    <Dialog
      title={`${t(isExchange ? 'exchange_button' : 'refund_title')} — ${order.ticketNumber || order.orderNumber}`}
      actions={<DialogAmount cents={refundableCents(order)} />}
      onClose={closeRefund}
      footer={
        <FormButtons
          label={t(isExchange ? 'exchange_button' : 'refund_confirm')}
          disabled={!reason.trim()}
          busy={busy}
          onConfirm={() => doRefund(toCheckout)}
          onCancel={closeRefund}
        />
      }
    >
      <Field label={t('refund_reason')} required>
        <TextInput
          value={reason}
          onChange={(typed) => useRefundStore.setState({ reason: typed })}
          placeholder={t('refund_reason')}
          lines={2}
        />
      </Field>
      <div className={style.reasons}>
        {REASONS.map((key) => (
          <Button key={key} onPress={() => useRefundStore.setState({ reason: t(key) })}>
            {t(key)}
          </Button>
        ))}
      </div>
      {share && <p>{t('refund_giftcard_share', share)}</p>}
      {isExchange ? (
        <p className={style.hint}>{hint}</p>
      ) : (
        <Field label={t('refund_method')} hint={<span className={style.hint}>{hint}</span>}>
          <div className={style.methods}>
            {refundMethodsOf(order).map((each) => (
              <Choice
                key={each}
                label={t(LABELS[each])}
                chosen={each === method}
                onPress={() => useRefundStore.setState({ method: each })}
              />
            ))}
          </div>
        </Field>
      )}
    </Dialog>
  );
}
