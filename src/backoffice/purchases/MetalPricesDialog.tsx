import { X } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './MetalPricesDialog.module.css';
import type { MetalPriceForm } from './metalPriceForm.ts';
import { METALS, metalKey } from './purchase.ts';

interface Props {
  form: MetalPriceForm;
  currency: string;
  onClose: () => void;
}

/** What the shop pays from now on. */
export function MetalPricesDialog({ form, currency, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { typed, saving } = useStore(form.store);
  return (
    <Dialog
      title={t('purchase_prices')}
      sending={saving}
      onClose={onClose}
      actions={<IconButton icon={X} label={t('close')} quiet onPress={onClose} />}
      footer={
        <FormButtons label={t('save')} busy={saving} onConfirm={() => void form.savePrices()} onCancel={onClose} />
      }
    >
      <div className={style.prices}>
        <p className={style.hint}>{t('purchase_prices_hint', { currency })}</p>
        {METALS.map((metal) => (
          <div key={metal} className={style.price}>
            <span>{t(metalKey(metal))}</span>
            <TextInput
              value={typed[metal]}
              onChange={(text) => form.type(metal, text)}
              label={t(metalKey(metal))}
              placeholder="0.00"
              keyboard="decimal"
              typedOver
            />
            <span className={style.unit}>{currency}/g</span>
          </div>
        ))}
      </div>
    </Dialog>
  );
}
