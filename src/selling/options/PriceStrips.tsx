import { useState } from 'react';
import type { ItemDiscount } from '../../cart/lines/cartLine.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { Button } from '../../ui/Button.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import type { DraftProps } from './LineChoices.tsx';
import { allowPrice, type LineDraft, typedCents, unitPriceOf } from './lineDraft.ts';
import style from './ProductOptionsModal.module.css';

const DISCOUNT_TYPES: { key: ItemDiscount['type']; label: string }[] = [
  { key: 'PERCENTAGE', label: '%' },
  { key: 'FIXED', label: 'CHF' },
];

/** The discount on the line. */
export function DiscountStrip({ draft, change, onClose }: DraftProps & { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { discountType, discountText } = draft;
  const remove = () => {
    change({ discountText: '' });
    onClose();
  };
  return (
    <section className={style.strip} aria-label={t('item_discount')}>
      <div className={style.types}>
        <Segments items={DISCOUNT_TYPES} value={discountType} onChange={(type) => change({ discountType: type })} />
      </div>
      <div className={style.amount}>
        <TextInput
          value={discountText}
          onChange={(text) => change({ discountText: text })}
          placeholder={t('example', { value: discountType === 'FIXED' ? '2.00' : '10' })}
          keyboard="decimal"
          label={t('item_discount')}
        />
      </div>
      {['5', '10', '20'].map((percent) => (
        <Button key={percent} onPress={() => change({ discountType: 'PERCENTAGE', discountText: percent })}>
          {percent}%
        </Button>
      ))}
      <Button kind="quiet" onPress={remove}>
        {t('item_discount_remove')}
      </Button>
    </section>
  );
}

interface AllowedPriceProps extends Pick<DraftProps, 'source' | 'draft'> {
  onAllowed: (draft: LineDraft) => void;
}

/** A lower unit price that somebody allows for this line. */
export function AllowedPriceStrip({ source, draft, onAllowed }: AllowedPriceProps) {
  const t = useLanguageStore((state) => state.t);
  const [text, setText] = useState('');
  const unitCents = typedCents(text);
  function apply() {
    if (!unitCents) return;
    const allowed = allowPrice(source, draft, unitCents);
    if (allowed) onAllowed(allowed);
    else showAlert(t('price_override'), t('price_override_no_increase'));
  }
  return (
    <section className={style.strip} aria-label={t('price_override')}>
      <span>{t('price_override_new_price')}</span>
      <div className={style.amount}>
        <TextInput
          value={text}
          onChange={setText}
          placeholder={formatFrancs(unitPriceOf(source, draft))}
          keyboard="decimal"
          label={t('price_override_new_price')}
          autoFocus
          onEnter={apply}
        />
      </div>
      <Button disabled={!unitCents} onPress={apply}>
        {t('price_override_apply')}
      </Button>
    </section>
  );
}
