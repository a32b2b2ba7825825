import { User, X } from 'lucide-react';
import { type ComponentProps, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Span } from '../../ui/fields/Span.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { type ContactFields, type ContactForm, type ContactFormOptions, createContactForm } from './contactForm.ts';
import style from './PosContactForm.module.css';

interface Props extends ContactFormOptions {
  visible: boolean;
}

/**
 * Creates, edits and deletes somebody in the card index. It never closes itself: each callback is the caller's sign to do
 * so, unless it says that the form was closed before.
 */
export function PosContactForm({ visible, ...options }: Props) {
  // Each opening is a form of its own: nobody's address is ever saved under the number of the next.
  return visible && <OpenForm key={`${options.contact?.id ?? ''} ${options.phone}`} {...options} />;
}

function OpenForm(options: ContactFormOptions) {
  const t = useLanguageStore((state) => state.t);
  const [form] = useState(() => createContactForm(options));
  const { saving, deleting } = useStore(form.store);
  useEffect(() => form.open(), [form]);
  return (
    <Dialog
      title={t(form.isPhoneTyped ? 'contact_new_private' : 'caller_save_contact')}
      icon={User}
      size="record"
      sending={saving}
      onClose={form.cancel}
      actions={
        <>
          {form.canDelete && (
            <Button kind="remove" busy={deleting} onPress={form.handleDelete}>
              {t('contact_delete')}
            </Button>
          )}
          <IconButton icon={X} label={t('cancel')} quiet onPress={form.cancel} />
        </>
      }
      footer={
        <FormButtons label={t('save')} busy={saving} onConfirm={() => void form.handleSave()} onCancel={form.cancel} />
      }
    >
      <Phone form={form} number={options.phone} />
      <Typed form={form} name="lastName" labelKey="phone_customer_lastname" capitals="names" />
      <Typed form={form} name="firstName" labelKey="phone_customer_firstname" capitals="names" />
      <Typed form={form} name="street" labelKey="phone_customer_street" />
      <Typed form={form} name="postalCode" labelKey="phone_customer_postal" span={2} keyboard="tel" />
      <Typed form={form} name="city" labelKey="phone_customer_city" span={4} />
      <Typed form={form} name="email" labelKey="phone_customer_email" keyboard="email" />
      <Typed form={form} name="notes" labelKey="phone_customer_notes" />
    </Dialog>
  );
}

function Phone({ form, number }: { form: ContactForm; number: string }) {
  const t = useLanguageStore((state) => state.t);
  if (form.isPhoneTyped)
    return (
      <Span of={12}>
        <div className={style.typed}>
          <Typed
            form={form}
            name="phone"
            labelKey="storno_customer_phone"
            keyboard="tel"
            placeholder={t('example', { value: '079 123 45 67' })}
            autoFocus={!number}
          />
        </div>
      </Span>
    );
  return (
    <Span of={12}>
      <p className={style.label}>{t('storno_customer_phone')}</p>
      <p className={style.number}>{number}</p>
    </Span>
  );
}

interface TypedProps extends Omit<ComponentProps<typeof TextInput>, 'value' | 'onChange'> {
  form: ContactForm;
  name: keyof ContactFields;
  labelKey: string;
  span?: number;
}

function Typed({ form, name, labelKey, span = 6, ...input }: TypedProps) {
  const t = useLanguageStore((state) => state.t);
  const value = useStore(form.store, ({ fields }) => fields[name]);
  return (
    <Span of={span}>
      <Field label={t(labelKey)}>
        <TextInput value={value} onChange={(text) => form.type(name, text)} ofPerson {...input} />
      </Field>
    </Span>
  );
}
