import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/Dialog.tsx';
import { NumericPad } from '../../ui/Keypad.tsx';
import style from './PagerPrompt.module.css';
import { closePagerPrompt, handlePagerConfirm } from './saleSteps.ts';

const MOST_DIGITS = 4;

/** Asks for the number of the pager that the guest takes along. */
export function PagerPrompt() {
  const t = useLanguageStore((state) => state.t);
  const [digits, setDigits] = useState('');
  const [saving, setSaving] = useState(false);
  const confirm = async () => {
    setSaving(true);
    await handlePagerConfirm(digits);
  };
  const skip = () => closePagerPrompt();
  const typed = Number(digits) > 0;
  return (
    <Dialog
      title={`🔔 ${t('pager_prompt_title')}`}
      subtitle={t('pager_prompt_hint')}
      onClose={skip}
      footer={
        <>
          <Button kind={typed ? 'secondary' : 'primary'} main onPress={skip}>
            {t('pager_prompt_skip')}
          </Button>
          <Button kind="primary" main busy={saving} disabled={!typed} onPress={confirm}>
            {saving ? '…' : t('pager_prompt_confirm')}
          </Button>
        </>
      }
    >
      <output className={style.number}>{digits ? `P${digits.padStart(2, '0')}` : '–'}</output>
      <NumericPad integerOnly value={digits} onChange={(text) => setDigits(text.slice(0, MOST_DIGITS))} />
    </Dialog>
  );
}
