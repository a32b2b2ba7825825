import clsx from 'clsx';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { CURRENCY } from '../../../money.ts';
import { Button } from '../../../ui/Button.tsx';
import { Choice } from '../../../ui/fields/Choice.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { Switch } from '../../../ui/fields/Switch.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { Notice } from '../../../ui/Notice.tsx';
import { type MetalPrices, moneyText, payoutKey } from '../purchase.ts';
import style from './PayoutFields.module.css';
import type { PurchaseDraft } from './purchaseDraft.ts';
import { totalOf } from './purchaseForm.ts';

interface Props {
  draft: PurchaseDraft;
  metalPrices: MetalPrices | null;
  /** Only the last button can be pressed. */
  isLocked: boolean;
}

/** How the money goes out, how much it is, and the last step. */
export function PayoutFields({ draft, metalPrices, isLocked }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { rows, payoutMethod, payoutIban, notes, signedOnPaper, busy, isUnclear } = useStore(draft.store);
  const submit = t('purchase_submit');
  return (
    <>
      <div className={clsx(style.choices, isUnclear && style.sent)} inert={isLocked}>
        <h3>{t('purchase_payout')}</h3>
        {(['CASH', 'BANK'] as const).map((way) => (
          <Choice
            key={way}
            label={t(payoutKey(way))}
            mark="radio"
            chosen={payoutMethod === way}
            onPress={() => draft.type({ payoutMethod: way })}
          />
        ))}
        {payoutMethod === 'BANK' && (
          <Field label="IBAN" required inside>
            <TextInput value={payoutIban} onChange={(iban) => draft.type({ payoutIban: iban })} capitals ofPerson />
          </Field>
        )}
        <div className={style.more}>
          <Field label={t('purchase_notes')} inside>
            <TextInput value={notes} onChange={(text) => draft.type({ notes: text })} />
          </Field>
          <Switch
            label={t('purchase_signed_on_paper')}
            checked={signedOnPaper}
            onChange={(signed) => draft.type({ signedOnPaper: signed })}
          />
        </div>
      </div>
      <div className={style.end}>
        {isUnclear && <Notice text={t('booking_unclear_hint', { button: submit })} />}
        <p className={style.total}>
          <span>{t('purchase_total_payout')}</span>
          <b>{moneyText(totalOf({ rows, payoutMethod }, metalPrices), metalPrices?.currency ?? CURRENCY)}</b>
        </p>
        <Button kind="primary" main wide busy={busy} onPress={() => void draft.submitPurchase()}>
          {submit}
        </Button>
      </div>
    </>
  );
}
