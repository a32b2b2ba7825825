/*
 * Turns taps into a new text for the caller, who keeps it and passes it back as `value`. Single
 * keys are worked into the present text by `typeOnKeypad`, while quick amounts, the exact amount
 * and clearing replace it whole. All of them go through `report`, the one place that holds back
 * changes while the pad is disabled.
 */
import clsx from 'clsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import style from './Keypad.module.css';
import { KeypadKeys } from './KeypadKeys.tsx';
import { typeOnKeypad } from './keypadText.ts';

interface Props {
  value: string;
  onChange: (value: string) => void;
  /** Francs. */
  quickAmounts?: number[];
  /**
   * Undefined leaves the button out, but 0 still shows it. 1235 is reported as "12.35".
   */
  exactCents?: number | undefined;
  exactLabel?: string | undefined;
  /**
   * Stands only on the quick buttons and never gets into the reported text.
   */
  currencySymbol?: string;
  /** Digits only, for codes. A leading zero stays, and the caller limits the length. */
  integerOnly?: boolean;
  disabled?: boolean;
}

/** Types amounts in francs, or codes. It holds no text of its own. */
export function NumericPad({
  value,
  onChange,
  quickAmounts = [],
  exactCents,
  exactLabel,
  currencySymbol = '',
  integerOnly = false,
  disabled = false,
}: Props) {
  const t = useLanguageStore((state) => state.t);
  const report = (text: string) => {
    if (!disabled) onChange(text); // a disabled button still hears of pointers
  };
  // The row with C appears only with quick amounts or an exact amount; without it, clearing is
  // left to the keys below. A quick amount of 20 is reported as "20.00", whatever was typed
  // before. Amounts serve as keys, so each may occur only once.
  return (
    <div className={clsx(style.keypad, disabled && style.disabled)}>
      {(quickAmounts.length > 0 || exactCents !== undefined) && (
        <div className={style.quick}>
          {quickAmounts.map((amount) => (
            <button key={amount} type="button" disabled={disabled} onClick={() => report(amount.toFixed(2))}>
              {currencySymbol}
              {amount}
            </button>
          ))}
          {exactCents !== undefined && (
            <button
              type="button"
              className={style.exact}
              disabled={disabled}
              onClick={() => report((exactCents / 100).toFixed(2))}
            >
              {exactLabel ?? t('exact_amount')}
            </button>
          )}
          <button
            type="button"
            className={style.clear}
            disabled={disabled}
            aria-label={t('clear_all')}
            onClick={() => report('')}
          >
            C
          </button>
        </div>
      )}
      <KeypadKeys
        integerOnly={integerOnly}
        disabled={disabled}
        onKey={(key) => report(typeOnKeypad(value, key, integerOnly))}
        onDelete={() => report(value.slice(0, -1))}
        onClear={() => report('')}
      />
    </div>
  );
}
