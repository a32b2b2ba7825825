/*
 * Lets staff suggest a date, a time and a note in answer to a reservation. The draft lives in this
 * component and starts from what the reservation holds; confirming passes it on with the dialog
 * and the visit. The visit's store tells whether something is under way for this reservation, and
 * closing goes through the visit as well.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { formatBookingDay } from './bookingDay.ts';
import style from './CounterProposalDialog.module.css';
import { handleSendCounterProposal } from './reservationActions.ts';
import type { CounterDialog, ReservationsVisit } from './reservationsVisit.ts';

/** Offers another time to a guest who has asked for a table. */
export function CounterProposalDialog({ dialog, visit }: { dialog: CounterDialog; visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { id, customerName, date, time } = dialog.reservation;
  // Any entry for this reservation counts, whatever its value, so another step under way also
  // makes the button busy.
  const sending = useStore(visit.store, (state) => state.acting[id] !== undefined);
  // These are starting values only: a later change to the reservation does not overwrite what was
  // typed. A missing date or time becomes an empty string, so the inputs always have text to show.
  const [proposal, setProposal] = useState({ date: date ?? '', time: time ?? '', note: '' });
  // Call it with a field to get that field's handler. Building on the previous draft keeps the
  // other two fields.
  const change = (field: keyof typeof proposal) => (value: string) =>
    setProposal((before) => ({ ...before, [field]: value }));
  const close = () => visit.close();
  return (
    <Dialog
      title={t('reservations_counter_proposal')}
      subtitle={`${customerName || t('reservations_walkin_title')} - ${formatBookingDay(date)} ${time ?? ''}`}
      onClose={close}
      footer={
        <FormButtons
          label={t('reservations_send_counter')}
          busy={sending}
          onConfirm={() => void handleSendCounterProposal(proposal, dialog, visit)}
          onCancel={close}
        />
      }
    >
      <div className={style.two}>
        <Field label={t('reservations_suggest_date')}>
          <TextInput value={proposal.date} onChange={change('date')} placeholder="YYYY-MM-DD" />
        </Field>
        <Field label={t('reservations_suggest_time')}>
          <TextInput value={proposal.time} onChange={change('time')} placeholder="HH:MM" />
        </Field>
      </div>
      <Field label={t('reservations_counter_note')}>
        <TextInput
          value={proposal.note}
          onChange={change('note')}
          placeholder={t('reservations_counter_note')}
          lines={3}
        />
      </Field>
    </Dialog>
  );
}
