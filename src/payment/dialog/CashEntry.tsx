import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { AmountField } from '../../ui/fields/AmountField.tsx';
import { NumericPad } from '../../ui/fields/Keypad.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { typeAmount } from '../paying/paymentEntry.ts';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';
import { useTakesCashAtMachine } from '../recycler/recyclerPaymentStore.ts';
import style from './CashEntry.module.css';
import { Change } from './Change.tsx';

const QUICK_AMOUNTS = [10, 20, 50, 100];

/** What the guest hands over, and gets back. */
export function CashEntry() {
  const t = useLanguageStore((state) => state.t);
  const { selectedType, enteredText, cashCurrency, isSplitMode } = usePaymentStore();
  const amounts = usePaymentAmounts();
  const takesCashAtMachine = useTakesCashAtMachine();
  const { eurMode, eurRate, eurDueCents, openCents, dueCents, givenChfCents, changeCents } = amounts;
  const isCash = selectedType?.isCash === true;
  const isCovered = isSplitMode ? isCash && openCents > 0 && givenChfCents > openCents : givenChfCents >= dueCents;
  return (
    <div className={style.entry}>
      <div className={style.label}>
        {/* Of a split payment the guest's part is typed: a note in its place would leave him without change. */}
        {t(isCash && !isSplitMode ? 'amount_given' : 'split_leg_amount')}
        {eurMode && ' (EUR)'}
      </div>
      <div className={style.amount}>
        {eurRate > 0 && isCash && !isSplitMode && (
          <Segments
            items={[
              { key: 'CHF', label: t('in_chf') },
              { key: 'EUR', label: t('in_eur') },
            ]}
            value={cashCurrency}
            onChange={(currency) => usePaymentStore.setState({ cashCurrency: currency, enteredText: '' })}
          />
        )}
        <AmountField
          value={enteredText}
          placeholder={isSplitMode ? formatFrancs(openCents) : '0.00'}
          currency={eurMode ? '€' : undefined}
        />
      </div>
      <NumericPad
        value={enteredText}
        onChange={typeAmount}
        quickAmounts={eurMode || isSplitMode ? [] : QUICK_AMOUNTS}
        exactCents={isSplitMode ? openCents : eurMode ? eurDueCents : dueCents}
        exactLabel={t('exact_amount')}
      />
      <div className={style.result}>
        {isCovered && <Change cents={changeCents} />}
        {!isCovered && !isSplitMode && !takesCashAtMachine && <p>{t('pay_enter_amount_hint')}</p>}
      </div>
    </div>
  );
}
