import { useState } from 'react';
import { measuredUnitPriceCents, unitBaseCents } from '../../cart/lines/linePrices.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import type { MenuProduct, ProductVariant } from '../../shop/products/catalogue.ts';
import { parseMeasuredQuantity } from '../../shop/products/productEntry.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './EntryDialogs.module.css';

/** Whoever types so much has mostly read grams off the scales. */
const SUSPICIOUS_FROM = 100;

interface Props {
  product: MenuProduct;
  variant?: ProductVariant | undefined;
  onConfirm: (quantity: number) => void;
  onClose: () => void;
}

/** Asks how much of a product is sold by weight, length or volume. */
export function MeasuredQtyModal({ product, variant, onConfirm, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [text, setText] = useState('');
  const { unit } = product;
  const quantity = parseMeasuredQuantity(text);
  const unitPrice = `${formatChf(measuredUnitPriceCents(product, variant))}/${unit}`;
  const priceCents = unitBaseCents({ product, variant, addons: [], selectedOptions: [], measuredQty: quantity });
  const add = () => {
    if (!quantity) return;
    if (quantity < SUSPICIOUS_FROM) return onConfirm(quantity);
    showAlert(product.name, t('measured_qty_check', { quantity, unit: unit ?? '', amount: formatChf(priceCents) }), [
      { label: t('back'), kind: 'cancel' },
      { label: t('measured_qty_add'), kind: 'plain', onPress: () => onConfirm(quantity) },
    ]);
  };
  return (
    <Dialog
      title={product.name}
      subtitle={unitPrice}
      onClose={onClose}
      footer={<FormButtons label={t('measured_qty_add')} disabled={!quantity} onConfirm={add} onCancel={onClose} />}
    >
      <Field label={`${t('measured_qty_title')} (${unit})`} required>
        <TextInput
          value={text}
          onChange={setText}
          placeholder={t('example', { value: unit === 'kg' ? '0.450' : '1.5' })}
          keyboard="decimal"
          large
          autoFocus
          onEnter={add}
        />
      </Field>
      <output className={style.result}>
        {quantity && (
          <>
            {quantity} {unit} × {unitPrice} = <strong>{formatChf(priceCents)}</strong>
          </>
        )}
      </output>
    </Dialog>
  );
}
