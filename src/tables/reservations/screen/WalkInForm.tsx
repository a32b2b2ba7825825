import clsx from 'clsx';
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { Notice } from '../../../ui/Notice.tsx';
import { handleWalkInSubmit, type WalkInEntry } from './reservationActions.ts';
import type { ReservationsVisit, WalkInDialog } from './reservationsVisit.ts';
import { TableChoiceDialog } from './TableChoiceDialog.tsx';
import style from './WalkInForm.module.css';

const EMPTY: WalkInEntry = { guests: '2', name: '', phone: '', table: null };

/** Takes in guests who come without a reservation. */
export function WalkInForm({ dialog, visit }: { dialog: WalkInDialog; visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const sending = useStore(visit.store, (state) => state.acting[dialog.party] !== undefined);
  const [entry, setEntry] = useState(EMPTY);
  const [choosesTable, setChoosesTable] = useState(false);
  const change = (changes: Partial<WalkInEntry>) => setEntry((before) => ({ ...before, ...changes }));
  const submit = () => void handleWalkInSubmit(entry, dialog, visit);
  const close = () => visit.close();
  const isUnclear = !!dialog.unclear;
  const tableLabel = t('reservations_walkin_table_optional');
  const table = entry.table ? `${t('reservations_table')} ${entry.table}` : t('reservations_pick_table_none');
  return (
    <Dialog
      title={t('reservations_walkin_title')}
      subtitle={t('reservations_walkin_hint')}
      onClose={close}
      below={isUnclear && <Notice text={t('booking_unclear_hint', { button: t('reservations_walkin_submit') })} />}
      footer={
        <FormButtons label={t('reservations_walkin_submit')} busy={sending} onConfirm={submit} onCancel={close} />
      }
    >
      <div className={clsx(style.fields, isUnclear && style.sent)} inert={sending || isUnclear}>
        <Field label={t('reservations_guests')}>
          <TextInput
            value={entry.guests}
            onChange={(guests) => change({ guests })}
            placeholder={t('example', { value: '2' })}
            keyboard="numeric"
            large
            autoFocus
            onEnter={submit}
          />
        </Field>
        <Field label={t('reservations_walkin_name_optional')}>
          <TextInput
            value={entry.name}
            onChange={(name) => change({ name })}
            placeholder={t('reservations_walkin_name_optional')}
          />
        </Field>
        <Field label={t('reservations_walkin_phone_optional')}>
          <TextInput
            value={entry.phone}
            onChange={(phone) => change({ phone })}
            placeholder={t('example', { value: '+41 …' })}
            keyboard="tel"
          />
        </Field>
        <Field label={tableLabel}>
          <button
            type="button"
            className={style.table}
            aria-label={`${tableLabel}: ${table}`}
            onClick={() => setChoosesTable(true)}
          >
            <span className={entry.table ? undefined : style.none}>{table}</span>
            <ChevronDown />
          </button>
        </Field>
      </div>
      {choosesTable && (
        <TableChoiceDialog
          chosen={entry.table}
          onChoose={(chosen) => {
            change({ table: chosen });
            setChoosesTable(false);
          }}
          onClose={() => setChoosesTable(false)}
        />
      )}
    </Dialog>
  );
}
