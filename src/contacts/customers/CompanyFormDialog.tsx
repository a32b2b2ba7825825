import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Span } from '../../ui/fields/Span.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import type { CompanyFields, CompanyForm } from './companyForm.ts';

type Input = Partial<Pick<ComponentProps<typeof TextInput>, 'keyboard' | 'autoFocus'>>;

const FIELDS: [name: keyof CompanyFields, labelKey: string, span: number, input?: Input][] = [
  ['companyName', 'company_name', 12],
  ['vatId', 'vat_id', 6],
  ['contactName', 'contact_name', 6],
  ['email', 'customers_email', 6, { keyboard: 'email' }],
  ['phone', 'customer_phone', 6, { keyboard: 'tel' }],
  ['street', 'street', 6],
  ['postalCode', 'customers_postal_code', 2, { keyboard: 'tel' }],
  ['city', 'city', 4],
  ['country', 'country', 2],
  ['customerDiscountPct', 'discount_pct', 2, { keyboard: 'decimal' }],
  ['notes', 'notes', 8],
];

interface Props {
  form: CompanyForm;
  onSave: () => void;
  onCancel: () => void;
}

/** Takes in a company, or changes what is known of one. */
export function CompanyFormDialog({ form, onSave, onCancel }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { fields, saving } = useStore(form.store);
  return (
    <Dialog
      title={t(form.isNew ? 'bc_new' : 'bc_edit')}
      size="record"
      sending={saving}
      onClose={onCancel}
      footer={<FormButtons label={t('save')} busy={saving} onConfirm={onSave} onCancel={onCancel} />}
    >
      {FIELDS.map(([name, labelKey, span, input]) => (
        <Span key={name} of={span}>
          <Field label={t(labelKey)}>
            <TextInput value={fields[name]} onChange={(text) => form.type(name, text)} ofPerson {...input} />
          </Field>
        </Span>
      ))}
    </Dialog>
  );
}
