/*
 * Draws the form for taking in a piece. Fields of the piece live in the store of piece, while the
 * frame with customer, sending and closing belongs to piece.intake, so two stores are read here. A
 * keystroke goes to piece.type, or to onEanChange for the product code, and comes back as a new
 * value from the store. Choosing from a receipt opens a second dialog beside the form and fills
 * the same fields through piece.takeOver.
 */
import { Ticket } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import frame from '../../jobs/intake/IntakeDialog.module.css';
import { IntakeDialog } from '../../jobs/intake/IntakeDialog.tsx';
import { ReceiptDialog } from './ReceiptDialog.tsx';
import style from './RepairIntakeDialog.module.css';
import type { PieceFields, RepairIntake } from './repairIntake.ts';

/** A piece is taken in to be mended. */
export function RepairIntakeDialog({ piece }: { piece: RepairIntake }) {
  const t = useLanguageStore((state) => state.t);
  // The suggestion is a product name that differs from the name already in the form; it waits
  // behind a button, so that it does not overwrite what stands there. The receipt dialog is open
  // while receipt is not null.
  const { fields, suggested, receipt } = useStore(piece.store);
  // While this is set, the button for the receipt is disabled, so the fields cannot be filled from
  // there.
  const { isUnclear } = useStore(piece.intake.store);
  // Binds one field of the piece by its name, so that value and target cannot drift apart. The
  // product code does without it, as its typing also starts a lookup.
  const typed = (name: keyof PieceFields) => ({ piece, name, value: fields[name] });
  return (
    <>
      <IntakeDialog
        title={t('repair_new')}
        confirm={t('repair_create')}
        intake={piece.intake}
        actions={
          <Button icon={Ticket} disabled={isUnclear} onPress={piece.openFromReceipt}>
            {t('repair_from_receipt')}
          </Button>
        }
      >
        <Typed
          {...typed('objectLabel')}
          label={t('repair_object')}
          required
          placeholder={t('repair_object_placeholder')}
        />
        <div className={style.ean}>
          <Field label={t('repair_ean')} inside>
            <TextInput
              value={fields.ean}
              onChange={piece.onEanChange}
              placeholder={t('example', { value: '76…' })}
              keyboard="numeric"
              codes
            />
          </Field>
          {suggested && <Button onPress={piece.applySuggested}>{t('repair_ean_apply', { name: suggested })}</Button>}
        </div>
        <div className={frame.half}>
          <Typed {...typed('serialNumber')} label={t('repair_serial')} placeholder="SN…" />
        </div>
        <div className={frame.half}>
          <Typed
            {...typed('accessories')}
            label={t('repair_accessories')}
            placeholder={t('repair_accessories_placeholder')}
          />
        </div>
        <Typed
          {...typed('defect')}
          label={t('repair_defect')}
          required
          placeholder={t('repair_defect_placeholder')}
          lines={3}
        />
        <Typed {...typed('estimate')} label={t('repair_estimate')} placeholder="0.00" keyboard="decimal" />
      </IntakeDialog>
      {receipt && <ReceiptDialog search={receipt} onTake={piece.takeOver} onClose={piece.closeReceipt} />}
    </>
  );
}

/**
 * Takes what TextInput takes, except onChange, which Typed sets itself, and label, which goes to
 * the Field around it.
 */
interface TypedProps extends Omit<ComponentProps<typeof TextInput>, 'onChange' | 'label'> {
  piece: RepairIntake;
  name: keyof PieceFields;
  label: string;
  required?: boolean;
}

/**
 * The rest of the props, value among them, is spread after onChange; the type keeps a second
 * onChange from slipping in and replacing the one that writes to the store.
 */
const Typed = ({ piece, name, label, required = false, ...input }: TypedProps) => (
  <Field label={label} required={required} inside>
    <TextInput onChange={(text) => piece.type(name, text)} {...input} />
  </Field>
);
