import { useEffect, useRef, useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { typedAmountCents } from '../../money.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { createCustomItem } from '../../shop/products/customItem.ts';
import { readCachedTaxRates, refreshTaxRates } from '../../shop/taxRateList.ts';
import { pickTaxRate, resolveTaxRates, type TaxRate } from '../../shop/taxRates.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { TaxRateField } from './TaxRateField.tsx';

/** The rates to choose from: at once the ones that Switzerland has, then the location's own. */
function useTaxRates(): TaxRate[] {
  const t = useLanguageStore((state) => state.t);
  const [own, setOwn] = useState<TaxRate[] | null>(null);
  useEffect(() => {
    let closed = false;
    const offer = (rates: TaxRate[] | null) => {
      if (rates && !closed) setOwn(rates);
    };
    void readCachedTaxRates()
      .then(offer)
      .then(() => refreshTaxRates())
      .then(offer);
    return () => {
      closed = true;
    };
  }, []);
  return resolveTaxRates(own, null, t).rates;
}

/** Adds something that the catalogue does not have. */
export function CustomItemModal({ onClose }: { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const taxExempt = useFeaturesStore((state) => state.features.taxExempt);
  const rates = useTaxRates();
  const [tapped, setTapped] = useState<TaxRate | null>(null);
  const [name, setName] = useState('');
  const [amount, setAmount] = useState('');
  const amountInput = useRef<HTMLInputElement>(null);
  const chosen = pickTaxRate(rates, tapped);
  const amountCents = typedAmountCents(amount);
  const isComplete = name.trim() !== '' && amountCents > 0;

  function add() {
    if (!isComplete) return;
    const taxRate = chosen && { ...chosen, isDefault: false, isActive: true };
    if (useCartStore.getState().addItem(createCustomItem(name.trim(), amountCents, taxRate))) onClose();
  }

  return (
    <Dialog
      title={t('custom_item_title')}
      onClose={onClose}
      footer={<FormButtons label={t('custom_item_add')} disabled={!isComplete} onConfirm={add} onCancel={onClose} />}
    >
      <Field label={t('custom_item_name')} required>
        <TextInput
          value={name}
          onChange={setName}
          placeholder={t('custom_item_name_placeholder')}
          autoFocus
          onEnter={() => amountInput.current?.focus()}
        />
      </Field>
      <Field label={t('custom_item_amount')} required>
        <TextInput
          ref={amountInput}
          value={amount}
          onChange={setAmount}
          placeholder="0.00"
          keyboard="decimal"
          large
          onEnter={add}
        />
      </Field>
      {!taxExempt && <TaxRateField rates={rates} chosen={chosen} onChoose={setTapped} />}
    </Dialog>
  );
}
