import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { CURRENCY, formatChf } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { OPEN_PRICE_ERROR_KEYS, parseOpenPriceAmount } from '../../shop/products/productEntry.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { putIntoCart } from './appointmentCheckout.ts';
import {
  type Appointment,
  appointmentChargeAmount,
  appointmentManualAmountMax,
  appointmentMoney,
} from './appointmentMoney.ts';
import type { AppointmentsVisit } from './appointmentsVisit.ts';

interface Props {
  appointment: Appointment;
  visit: AppointmentsVisit;
  toSelling: () => void;
}

/** The cashier types what an appointment still costs, since the register does not know it. */
export function AmountDialog({ appointment, visit, toSelling }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [typed, setTyped] = useState('');
  const money = appointmentMoney(appointment);
  const max = appointmentManualAmountMax(money);
  const parsed = parseOpenPriceAmount(typed);
  const cents = 'cents' in parsed ? parsed.cents : null;
  const errorText = () => {
    if (cents !== null) return max !== null && cents > max ? t('appt_amount_too_high', { total: formatChf(max) }) : '';
    return typed && 'error' in parsed ? t(OPEN_PRICE_ERROR_KEYS[parsed.error]) : '';
  };
  const isAllowed = appointmentChargeAmount(money, cents) !== null;
  const close = () => visit.typeFor(null);
  const confirm = () => {
    if (isAllowed)
      putIntoCart(appointment, cents, visit, toSelling).catch((error) =>
        console.error('Appointment add to cart failed:', messageOf(error)),
      );
  };
  return (
    <Dialog
      title={`${t('appt_checkout')} — ${appointment.appointmentNumber}`}
      onClose={close}
      footer={<FormButtons label={t('confirm')} disabled={!isAllowed} onConfirm={confirm} onCancel={close} />}
    >
      {money.state === 'unknown' && (
        <p>{t('appt_amount_unknown_hint', { total: max === null ? '—' : formatChf(max) })}</p>
      )}
      <Field
        label={t('open_price_amount', { currency: CURRENCY })}
        error={errorText() || undefined}
        hint={cents === null ? '\u00a0' : `= ${formatChf(cents)}`}
      >
        <TextInput
          value={typed}
          onChange={setTyped}
          placeholder="0.00"
          keyboard="decimal"
          large
          autoFocus
          onEnter={confirm}
        />
      </Field>
    </Dialog>
  );
}
