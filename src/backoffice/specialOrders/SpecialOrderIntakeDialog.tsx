/*
 * Draws the form for a new special order, while its state lives in the object that
 * `createSpecialOrderIntake` makes. The text fields read from the store `intake.ordered` and write
 * through `intake.type`, each passing only the field that it changes. `IntakeDialog` gets the same
 * object for the frame around them, and the part for a reserved product appears only if the intake
 * has one.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { isJewelryMode } from '../../shop/businessMode.ts';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import frame from '../jobs/intake/IntakeDialog.module.css';
import { IntakeDialog } from '../jobs/intake/IntakeDialog.tsx';
import { ReservedProductPart } from './ReservedProductPart.tsx';
import { createSpecialOrderIntake } from './specialOrderIntake.ts';
import type { SpecialOrdersVisit } from './specialOrdersVisit.ts';

interface Props {
  visit: SpecialOrdersVisit;
  onClose: () => void;
}

/** What a customer wants that the shop has to order first, or to keep back. */
export function SpecialOrderIntakeDialog({ visit, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Made by the initializer of `useState` and kept while the dialog is mounted; a new one on each
  // render would lose what was typed. So the jewelry mode is read only at the start, and a later
  // `visit` or `onClose` does not reach the intake.
  const [intake] = useState(() => createSpecialOrderIntake(visit, isJewelryMode(), onClose));
  const { description, target, notes } = useStore(intake.ordered);
  return (
    <IntakeDialog title={t('so_new')} confirm={t('so_create')} intake={intake}>
      {intake.reserved && <ReservedProductPart reserved={intake.reserved} />}
      <Field label={t('so_description')} required inside>
        <TextInput
          value={description}
          onChange={(text) => intake.type({ description: text })}
          placeholder={t('so_description_placeholder')}
          lines={3}
        />
      </Field>
      <div className={frame.third}>
        <Field label={t('so_target_price')} inside>
          <TextInput
            value={target}
            onChange={(text) => intake.type({ target: text })}
            placeholder="0.00"
            keyboard="decimal"
          />
        </Field>
      </div>
      <div className={frame.rest}>
        <Field label={t('so_note')} inside>
          <TextInput value={notes} onChange={(text) => intake.type({ notes: text })} placeholder={t('so_note')} />
        </Field>
      </div>
    </IntakeDialog>
  );
}
