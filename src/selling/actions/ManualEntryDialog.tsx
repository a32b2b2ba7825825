import { type RefObject, useEffect, useRef, useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { typedAmountCents } from '../../money.ts';
import { createCustomItem } from '../../shop/products/customItem.ts';
import { pickTaxRate, type TaxRate } from '../../shop/taxRates.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { TaxRateField } from '../entry/TaxRateField.tsx';
import { fetchOfferedTaxRates, knownTaxRates, type OfferedTaxRates } from './manualTaxRates.ts';

interface Props {
  /** Keeps rates and choice from one entry to the next. */
  held: RefObject<OfferedTaxRates | null>;
  onClose: () => void;
}

/** Offers what is known at once; the service's list takes its place, the cashier's own choice stays. */
function useOfferedTaxRates(held: Props['held']) {
  const [offered, setOffered] = useState(held.current);
  const [tapped, setTapped] = useState<TaxRate | null>(null);
  useEffect(() => {
    let closed = false;
    const offer = (rates: OfferedTaxRates) => {
      if (!closed) setOffered(rates);
    };
    const known = held.current ? Promise.resolve() : knownTaxRates().then(offer);
    void known.then(fetchOfferedTaxRates).then(offer, () => {});
    return () => {
      closed = true;
    };
  }, [held]);

  const rates = offered?.rates ?? [];
  const chosen = tapped ? pickTaxRate(rates, tapped) : (offered?.chosen ?? null);
  useEffect(() => {
    if (offered) held.current = { rates: offered.rates, chosen };
  }, [held, offered, chosen]);
  return { rates, chosen, onChoose: setTapped };
}

/** Puts an amount into the cart, for whatever it is. */
export function ManualEntryDialog({ held, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const taxRates = useOfferedTaxRates(held);
  const [amount, setAmount] = useState('');
  const [description, setDescription] = useState('');
  const descriptionInput = useRef<HTMLInputElement>(null);
  const amountCents = typedAmountCents(amount);

  function typeAmount(text: string) {
    setAmount(text);
    // A list that comes late must not change the rate that was in sight.
    if (taxRates.chosen) taxRates.onChoose(taxRates.chosen);
  }

  function add() {
    if (!amountCents) return;
    const item = createCustomItem(description.trim() || t('manual_entry'), amountCents, taxRates.chosen);
    if (useCartStore.getState().addItem(item)) onClose();
  }

  return (
    <Dialog
      title={t('manual_entry')}
      onClose={onClose}
      footer={
        <FormButtons label={t('manual_entry_add')} disabled={amountCents === 0} onConfirm={add} onCancel={onClose} />
      }
    >
      <Field label={t('manual_entry_amount')}>
        <TextInput
          value={amount}
          onChange={typeAmount}
          placeholder="0.00"
          keyboard="decimal"
          large
          autoFocus
          onEnter={() => descriptionInput.current?.focus()}
        />
      </Field>
      <Field label={t('manual_entry_description')}>
        <TextInput
          ref={descriptionInput}
          value={description}
          onChange={setDescription}
          placeholder={t('manual_entry_description_placeholder')}
          onEnter={add}
        />
      </Field>
      <TaxRateField {...taxRates} />
    </Dialog>
  );
}
