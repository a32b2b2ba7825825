import clsx from 'clsx';
import { X } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { CURRENCY } from '../../../money.ts';
import { Chips } from '../../../ui/fields/Chips.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { IconButton } from '../../../ui/IconButton.tsx';
import { METALS, type MetalPrices, metalKey, moneyText, rateText } from '../purchase.ts';
import style from './ItemCard.module.css';
import type { PurchaseDraft } from './purchaseDraft.ts';
import { FINENESS_PRESETS, itemFigures, type PurchaseFormRow, type PurchaseItemFigures } from './purchaseForm.ts';

interface Props {
  row: PurchaseFormRow & { key: number };
  /** From 1. */
  number: number;
  draft: PurchaseDraft;
  metalPrices: MetalPrices | null;
  /** It cannot be removed. */
  isOnly: boolean;
}

/** One thing that is bought: its metal, its weight, and what it is worth. */
export function ItemCard({ row, number, draft, metalPrices, isOnly }: Props) {
  const t = useLanguageStore((state) => state.t);
  const currency = metalPrices?.currency ?? CURRENCY;
  const payoutMethod = useStore(draft.store, (typed) => typed.payoutMethod);
  const figures = itemFigures(row, metalPrices, payoutMethod);
  const name = `${t('purchase_item')} ${number}`;
  const type = (typed: Partial<PurchaseFormRow>) => draft.typeRow(row.key, typed);
  return (
    <article className={style.item} aria-label={name}>
      <header>
        <h3>{name}</h3>
        <b>{figures.amount === null ? '—' : moneyText(figures.amount, currency)}</b>
        {!isOnly && <IconButton icon={X} label={t('remove')} quiet onPress={() => draft.removeRow(row.key)} />}
      </header>
      <Field label={t('purchase_item_description')} required inside>
        <TextInput value={row.description} onChange={(description) => type({ description })} />
      </Field>
      <div className={style.metals}>
        <Chips
          items={METALS.map((key) => ({ key, label: t(metalKey(key)) }))}
          value={row.metal}
          onChange={(metal) => draft.chooseMetal(row.key, metal)}
        />
      </div>
      <div className={style.fineness}>
        <Chips
          items={FINENESS_PRESETS[row.metal].map((preset) => ({ key: String(preset), label: String(preset) }))}
          value={row.fineness}
          onChange={(fineness) => type({ fineness })}
        />
        <TextInput
          value={row.fineness}
          onChange={(fineness) => type({ fineness })}
          label="‰"
          placeholder="‰"
          keyboard="numeric"
          typedOver
        />
      </div>
      <div className={style.amounts}>
        <Field label={t('purchase_gross_grams')} required inside>
          <TextInput value={row.grossGrams} onChange={(grossGrams) => type({ grossGrams })} keyboard="decimal" />
        </Field>
        <Field label={`${t('purchase_amount_override')} (${currency})`} inside>
          <TextInput value={row.amount} onChange={(amount) => type({ amount })} keyboard="decimal" />
        </Field>
        <Field label={t('purchase_stones')} inside>
          <TextInput value={row.stones} onChange={(stones) => type({ stones })} />
        </Field>
      </div>
      <Worth figures={figures} currency={currency} />
    </article>
  );
}

/** How the amount comes about. */
function Worth({
  figures: { fineGrams, rate, computed },
  currency,
}: {
  figures: PurchaseItemFigures;
  currency: string;
}) {
  const t = useLanguageStore((state) => state.t);
  const parts = [
    `${t('purchase_fine_short')} ${fineGrams.toFixed(3)} g`,
    rate === null ? t('purchase_no_rate') : `${t('purchase_rate_short')} ${rateText(rate, currency)}`,
    computed !== null && `${t('purchase_computed')} ${moneyText(computed, currency)}`,
  ];
  return <p className={clsx(style.worth, rate === null && style.unpriced)}>{parts.filter(Boolean).join(' · ')}</p>;
}
