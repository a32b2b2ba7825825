import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/Dialog.tsx';
import { Field } from '../../ui/Field.tsx';
import { TextInput } from '../../ui/TextInput.tsx';
import { finishStampPrompt, handleGiveStamp } from './saleSteps.ts';

/** Asks whose loyalty card the sale counts for. */
export function StampPrompt() {
  const t = useLanguageStore((state) => state.t);
  const [customer, setCustomer] = useState('');
  const [giving, setGiving] = useState(false);
  const give = async () => {
    if (giving) return;
    setGiving(true);
    await handleGiveStamp(customer);
    setGiving(false);
  };
  const skip = () => finishStampPrompt();
  const named = customer.trim() !== '';
  return (
    <Dialog
      title={t('stamp_prompt_title')}
      onClose={skip}
      footer={
        <>
          <Button kind={named ? 'secondary' : 'primary'} main onPress={skip}>
            {t('stamp_prompt_skip')}
          </Button>
          <Button kind="primary" main busy={giving} disabled={!named} onPress={give}>
            {giving ? '…' : t('stamp_prompt_give')}
          </Button>
        </>
      }
    >
      <Field label={t('stamp_prompt_placeholder')} hint={t('stamp_prompt_hint')}>
        <TextInput keyboard="email" autoFocus value={customer} onChange={setCustomer} onEnter={give} />
      </Field>
    </Dialog>
  );
}
