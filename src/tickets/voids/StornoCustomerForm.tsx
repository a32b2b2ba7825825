import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './StornoCustomerForm.module.css';
import {
  answerStornoCustomer,
  type StornoCustomer,
  showsStornoCustomer,
  useStornoCustomerStore,
} from './stornoCustomer.ts';

const FIELDS = [
  ['firstName', 'text'],
  ['lastName', 'text'],
  ['address', 'text'],
  ['phone', 'tel'],
  ['email', 'email'],
] as const;

interface Props {
  visible: boolean;
  onCancel: () => void;
  /** Nothing when the cashier has filled in nothing. */
  onSubmit: (customer?: StornoCustomer) => void;
}

/** Who brings the goods back, for the paper that proves it. What was typed is gone with the form. */
export function StornoCustomerForm({ visible, ...answers }: Props) {
  return visible ? <Form {...answers} /> : null;
}

function Form({ onCancel, onSubmit }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  const [typed, setTyped] = useState<StornoCustomer>({});
  const submit = () => {
    const filled = Object.entries(typed).flatMap(([name, value]) => (value.trim() ? [[name, value.trim()]] : []));
    onSubmit(filled.length ? Object.fromEntries(filled) : undefined);
  };
  return (
    <Dialog
      title={t('storno_customer_title')}
      onClose={onCancel}
      footer={
        <>
          <Button main onPress={onCancel}>
            {t('cancel')}
          </Button>
          <Button main onPress={() => onSubmit()}>
            {t('storno_customer_skip')}
          </Button>
          <Button kind="primary" main onPress={submit}>
            {t('storno_customer_continue')}
          </Button>
        </>
      }
    >
      <p className={style.why}>{t('storno_customer_subtitle')}</p>
      <div className={style.fields}>
        {FIELDS.map(([name, keyboard]) => (
          <Field key={name} label={t(`storno_customer_${name.toLowerCase()}`)}>
            <TextInput
              value={typed[name] ?? ''}
              onChange={(value) => setTyped({ ...typed, [name]: value })}
              keyboard={keyboard}
            />
          </Field>
        ))}
      </div>
    </Dialog>
  );
}

/** Shows the form whenever a void or a refund asks for it. Belongs into each screen that begins one. */
export function StornoCustomerQuestion() {
  const isAsked = useStornoCustomerStore(({ answer }) => answer !== null);
  useEffect(showsStornoCustomer, []);
  return (
    <StornoCustomerForm
      visible={isAsked}
      onCancel={() => answerStornoCustomer({ cancelled: true })}
      onSubmit={(customer) => answerStornoCustomer({ cancelled: false, customer })}
    />
  );
}
