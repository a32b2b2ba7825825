import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useCustomerScans } from '../../loyalty/customerScans.ts';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { SalePrompt } from './SalePrompt.tsx';
import style from './StampPrompt.module.css';
import { finishStampPrompt, handleGiveStamp } from './saleSteps.ts';

/** Asks whose loyalty card the sale counts for. */
export function StampPrompt() {
  const t = useLanguageStore((state) => state.t);
  const [customer, setCustomer] = useState('');
  useCustomerScans((customerNumber) => {
    setCustomer(customerNumber);
    void handleGiveStamp(customerNumber);
  });
  return (
    <SalePrompt
      title={t('stamp_prompt_title')}
      skipLabel={t('stamp_prompt_skip')}
      confirmLabel={t('stamp_prompt_give')}
      ready={customer.trim() !== ''}
      onSkip={() => finishStampPrompt()}
      onConfirm={() => handleGiveStamp(customer)}
    >
      {(confirm) => (
        <div className={style.customer}>
          <Field label={t('stamp_prompt_hint')}>
            <TextInput
              placeholder={t('stamp_prompt_placeholder')}
              keyboard="email"
              value={customer}
              onChange={setCustomer}
              onEnter={confirm}
            />
          </Field>
        </div>
      )}
    </SalePrompt>
  );
}
