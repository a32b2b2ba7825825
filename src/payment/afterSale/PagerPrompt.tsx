import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { NumericPad } from '../../ui/fields/Keypad.tsx';
import style from './PagerPrompt.module.css';
import { SalePrompt } from './SalePrompt.tsx';
import { closePagerPrompt, handlePagerConfirm } from './saleSteps.ts';

const MOST_DIGITS = 4;

/** Asks for the number of the pager that the guest takes along. */
export function PagerPrompt() {
  const t = useLanguageStore((state) => state.t);
  const [digits, setDigits] = useState('');
  return (
    <SalePrompt
      title={t('pager_prompt_title')}
      skipLabel={t('pager_prompt_skip')}
      confirmLabel={t('pager_prompt_confirm')}
      ready={Number(digits) > 0}
      tall
      onSkip={() => closePagerPrompt()}
      onConfirm={() => handlePagerConfirm(digits)}
    >
      {() => (
        <>
          <div className={style.head}>
            <p>{t('pager_prompt_hint')}</p>
            <output>{digits ? `P${digits.padStart(2, '0')}` : '–'}</output>
          </div>
          <div className={style.keypad}>
            <NumericPad integerOnly value={digits} onChange={(text) => setDigits(text.slice(0, MOST_DIGITS))} />
          </div>
        </>
      )}
    </SalePrompt>
  );
}
