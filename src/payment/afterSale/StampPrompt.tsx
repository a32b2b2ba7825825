import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { TextInput } from '../../ui/TextInput.tsx';
import { SalePrompt } from './SalePrompt.tsx';
import { finishStampPrompt, handleGiveStamp } from './saleSteps.ts';

/** Asks whose loyalty card the sale counts for. */
export function StampPrompt() {
  const t = useLanguageStore((state) => state.t);
  const [customer, setCustomer] = useState('');
  return (
    <SalePrompt
      title={t('stamp_prompt_title')}
      hint={t('stamp_prompt_hint')}
      skipLabel={t('stamp_prompt_skip')}
      confirmLabel={t('stamp_prompt_give')}
      ready={customer.trim() !== ''}
      onSkip={() => finishStampPrompt()}
      onConfirm={() => handleGiveStamp(customer)}
    >
      {(confirm) => (
        <TextInput
          label={t('stamp_prompt_placeholder')}
          placeholder={t('stamp_prompt_placeholder')}
          keyboard="email"
          autoFocus
          value={customer}
          onChange={setCustomer}
          onEnter={confirm}
        />
      )}
    </SalePrompt>
  );
}
