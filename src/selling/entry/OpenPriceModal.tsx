import { useRef, useState } from 'react';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { CURRENCY, formatChf } from '../../money.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import {
  OPEN_PRICE_ERROR_KEYS,
  OPEN_PRICE_NOTE_MAX,
  parseOpenPriceAmount,
  validateOpenPriceInput,
} from '../../shop/products/productEntry.ts';
import { taxRateName } from '../../shop/taxRates.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './EntryDialogs.module.css';

interface Props {
  product: MenuProduct;
  onConfirm: (amountCents: number, note?: string) => void;
  onClose: () => void;
}

/** Asks for the price of a product that has none. */
export function OpenPriceModal({ product, onConfirm, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const taxExempt = useFeaturesStore((state) => state.features.taxExempt);
  const [amount, setAmount] = useState('');
  const [note, setNote] = useState('');
  const [tried, setTried] = useState(false);
  const amountInput = useRef<HTMLInputElement>(null);
  const noteInput = useRef<HTMLInputElement>(null);

  const parsed = parseOpenPriceAmount(amount);
  const error = 'error' in parsed ? parsed.error : undefined;
  const shownError = tried || error !== 'required' ? error : undefined;
  function add() {
    setTried(true);
    const checked = validateOpenPriceInput(amount, note);
    if (checked.ok) onConfirm(checked.cents, checked.note);
    else amountInput.current?.focus();
  }

  return (
    <Dialog
      title={product.name}
      subtitle={t('open_price_title_hint')}
      onClose={onClose}
      footer={
        <>
          <Button main onPress={onClose}>
            {t('cancel')}
          </Button>
          {/* Open to a tap while the amount is missing: the answer says what to do. */}
          <Button kind={error ? 'secondary' : 'primary'} main onPress={add}>
            {t('custom_item_add')}
          </Button>
        </>
      }
    >
      <Field
        label={t('open_price_amount', { currency: CURRENCY })}
        required
        error={shownError && t(OPEN_PRICE_ERROR_KEYS[shownError])}
        hint={'cents' in parsed ? t('open_price_preview', { amount: formatChf(parsed.cents) }) : '\u00a0'}
      >
        <TextInput
          ref={amountInput}
          value={amount}
          onChange={setAmount}
          placeholder="0.00"
          keyboard="decimal"
          large
          autoFocus
          onEnter={() => noteInput.current?.focus()}
        />
      </Field>
      <Field
        label={t('open_price_note', { max: OPEN_PRICE_NOTE_MAX })}
        hint={
          <span className={style.counted}>
            <span>{!taxExempt && taxText(product, t)}</span>
            <span>
              {note.length}/{OPEN_PRICE_NOTE_MAX}
            </span>
          </span>
        }
      >
        <TextInput
          ref={noteInput}
          value={note}
          onChange={setNote}
          placeholder={t('open_price_note_placeholder')}
          maxLength={OPEN_PRICE_NOTE_MAX}
          onEnter={add}
        />
      </Field>
    </Dialog>
  );
}

function taxText({ taxRate }: MenuProduct, t: Translate): string {
  if (typeof taxRate?.rate !== 'number') return t('open_price_tax_default');
  return [t('open_price_tax', { rate: taxRate.rate }), taxRate.name && taxRateName(taxRate.name, t)]
    .filter(Boolean)
    .join(' · ');
}
