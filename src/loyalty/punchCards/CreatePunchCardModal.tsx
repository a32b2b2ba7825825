/*
 * Collects what a prepaid card needs and hands price and details to `sellPunchCard`; the dialog
 * closes only when that answers true. One keypad in `SumEntry` serves two values: the price, or
 * the custom number of uses while `typesUses` is set. The form is mounted only while visible, so
 * each opening starts with empty fields and 10 uses.
 */
import clsx from 'clsx';
import { CreditCard } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { typedNumber } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { SumEntry } from '../../ui/fields/SumEntry.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from '../CardForm.module.css';
import { sellPunchCard } from '../soldCards/sellCard.ts';

/**
 * The form starts with 10, which must stay among these for a choice to appear as chosen.
 */
const USES = [5, 10, 20];
/**
 * Holds for the check and for the placeholder of the custom field alike: 100 passes, 101 does not.
 */
const MOST_USES = 100;

interface Props {
  onClose: () => void;
}

function PunchCardForm({ onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [label, setLabel] = useState('');
  const [uses, setUses] = useState<number | 'custom'>(10);
  const [customUses, setCustomUses] = useState('');
  // Separate from `uses`: "custom" stays chosen when the keypad goes back to the price.
  const [typesUses, setTypesUses] = useState(false);
  const [price, setPrice] = useState('');
  const [customerName, setCustomerName] = useState('');
  const [phone, setPhone] = useState('');

  // 7.6 becomes 8. What is no number counts as 0, which `isValid` refuses, so an empty custom
  // field cannot be sold.
  const totalUses = uses === 'custom' ? Math.round(typedNumber(customUses) || 0) : uses;
  const francs = typedNumber(price);
  // The price must be above 0 and finite; name and phone may stay empty.
  const isValid =
    label.trim() !== '' && totalUses >= 1 && totalUses <= MOST_USES && francs > 0 && Number.isFinite(francs);

  function sell() {
    // Text is trimmed here, and a name or phone of blanks alone becomes null.
    const meta = {
      label: label.trim(),
      totalUses,
      customerName: customerName.trim() || null,
      phone: phone.trim() || null,
    };
    // Checked here too, because Enter on the keypad calls this without the button, which is
    // disabled for invalid input. If the sale is not taken, the form stays open with all that was
    // typed.
    if (isValid && sellPunchCard(francs, meta)) onClose();
  }
  const choose = (chosen: number | 'custom') => {
    setUses(chosen);
    // Custom turns the keypad to the number of uses at once, without a tap into its field; a fixed
    // number gives it back to the price. A custom number typed before is kept and counts again
    // when custom is chosen again.
    setTypesUses(chosen === 'custom');
  };

  return (
    <Dialog title={t('punch_card_sell')} icon={CreditCard} size="entry" cancels onClose={onClose}>
      <div className={style.about}>
        <Field label={t('punch_card_label')} required>
          <TextInput value={label} onChange={setLabel} placeholder={t('punch_card_label_placeholder')} autoFocus />
        </Field>
        <Field label={t('punch_card_uses')} required>
          <div className={style.units}>
            {USES.map((count) => (
              <Choice key={count} label={`${count}x`} chosen={uses === count} onPress={() => choose(count)} />
            ))}
            <Choice label={t('punch_card_uses_custom')} chosen={uses === 'custom'} onPress={() => choose('custom')} />
            {uses === 'custom' && (
              <input
                className={clsx(typesUses && style.served)}
                aria-label={t('punch_card_uses_custom')}
                value={customUses}
                placeholder={`1–${MOST_USES}`}
                inputMode="none"
                autoComplete="off"
                data-typed="numbers"
                onChange={({ target }) => setCustomUses(target.value)}
                onFocus={() => setTypesUses(true)}
              />
            )}
          </div>
        </Field>
        <Field label={t('punch_card_customer_optional')} hint={t('punch_card_customer_hint')}>
          <div className={style.two}>
            <TextInput
              label={t('punch_card_customer_name')}
              value={customerName}
              onChange={setCustomerName}
              placeholder={t('punch_card_customer_name')}
            />
            <TextInput
              label={t('punch_card_customer_phone')}
              value={phone}
              onChange={setPhone}
              placeholder={t('punch_card_customer_phone')}
              keyboard="tel"
            />
          </div>
        </Field>
      </div>
      <SumEntry
        label={`${t('punch_card_price')} *`}
        value={price}
        onChange={setPrice}
        isSecond
        served={typesUses ? { value: customUses, onChange: setCustomUses, integerOnly: true } : null}
        onFocus={() => setTypesUses(false)}
        onEnter={sell}
      >
        <Button kind="primary" main wide disabled={!isValid} onPress={sell}>
          {t('punch_card_to_cart')}
        </Button>
      </SumEntry>
    </Dialog>
  );
}

/** Sells a prepaid card for a number of visits. */
export const CreatePunchCardModal = ({ visible, onClose }: Props & { visible: boolean }) =>
  visible && <PunchCardForm onClose={onClose} />;
