import { Users } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { addressOf } from '../../../contacts/posContact.ts';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Field } from '../../../ui/fields/Field.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import style from './CustomerPart.module.css';
import { type CustomerFields, type CustomerForm, isValidEmail, knownName } from './customerForm.ts';
import frame from './IntakeDialog.module.css';

/** Who brings or orders something. */
export function CustomerPart({ form }: { form: CustomerForm }) {
  const t = useLanguageStore((state) => state.t);
  const { fields, known } = useStore(form.store);
  const typed = (name: keyof CustomerFields) => ({ form, name, value: fields[name] });
  const email = fields.email.trim();
  return (
    <div className={frame.fields}>
      <Typed {...typed('customerName')} label={t('repair_customer')} required capitals="names" autoFocus />
      <Field label={t('repair_phone')} inside>
        <TextInput
          value={fields.phone}
          onChange={form.typePhone}
          placeholder={t('example', { value: '079 …' })}
          keyboard="tel"
          ofPerson
        />
      </Field>
      {/* A known customer takes the place of the hint, so that no field moves. */}
      <div className={style.slot}>
        {known ? (
          <button type="button" className={style.known} onClick={form.applyKnown}>
            <Users />
            <span>
              <b>{t('intake_suggest_found', { name: knownName(known) })}</b>
              <small>{addressOf(known) || '—'}</small>
            </span>
            <em>{t('intake_suggest_apply')}</em>
          </button>
        ) : (
          <p>{t('repair_phone_hint')}</p>
        )}
      </div>
      <Typed
        {...typed('email')}
        label={t('repair_email')}
        required
        error={email && !isValidEmail(email) ? t('repair_email_invalid') : undefined}
        placeholder="name@example.ch"
        keyboard="email"
      />
      <Typed {...typed('street')} label={`${t('intake_address')} · ${t('intake_street')}`} />
      <div className={frame.third}>
        <Typed {...typed('postalCode')} label={t('intake_zip')} keyboard="tel" />
      </div>
      <div className={frame.rest}>
        <Typed {...typed('city')} label={t('intake_city')} capitals="names" />
      </div>
    </div>
  );
}

interface TypedProps extends Omit<ComponentProps<typeof TextInput>, 'onChange' | 'label'> {
  form: CustomerForm;
  name: keyof CustomerFields;
  label: string;
  required?: boolean;
  error?: string | undefined;
}

const Typed = ({ form, name, label, required = false, error, ...input }: TypedProps) => (
  <Field label={label} required={required} error={error} inside>
    <TextInput onChange={(text) => form.type(name, text)} ofPerson {...input} />
  </Field>
);
