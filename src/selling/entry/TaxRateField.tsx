import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type TaxRate, taxRateKey, taxRateName } from '../../shop/taxRates.ts';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import style from './EntryDialogs.module.css';

interface Props {
  rates: readonly TaxRate[];
  chosen: TaxRate | null;
  onChoose: (rate: TaxRate) => void;
}

const labelOf = ({ name, rate }: TaxRate, t: (key: string) => string): string =>
  name ? `${taxRateName(name, t)} (${rate}%)` : `${rate}%`;

/** The VAT rate of something that the catalogue does not have. */
export function TaxRateField({ rates, chosen, onChoose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const chosenKey = chosen && taxRateKey(chosen);
  return (
    <Field label={t('manual_entry_tax_class')}>
      <div className={style.rates}>
        {rates.map((rate) => (
          <Choice
            key={taxRateKey(rate)}
            label={labelOf(rate, t)}
            mark="radio"
            chosen={taxRateKey(rate) === chosenKey}
            onPress={() => onChoose(rate)}
          />
        ))}
      </div>
    </Field>
  );
}
