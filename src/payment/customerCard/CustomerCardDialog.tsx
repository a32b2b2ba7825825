import { IdCard, X } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type BalanceAccount, holderOf } from '../../loyalty/balanceAccounts.ts';
import { cardLegAmountCents } from '../../loyalty/cardLegs.ts';
import { formatChf, formatFrancs } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { usePaymentAmounts } from '../paying/paymentStore.ts';
import style from './CustomerCardDialog.module.css';
import { ccConfirmDebit, closeCustomerCardPay, lookUpTypedUid, useCustomerCardStore } from './customerCardPayment.ts';

/** What the card can pay, and what it does not. */
function Account({ account, debitCents }: { account: BalanceAccount; debitCents: number }) {
  const t = useLanguageStore((state) => state.t);
  const { chargeCents } = usePaymentAmounts();
  const { cardUid, balanceCents, availableCents, allowNegative, creditLimitCents } = account;
  return (
    <>
      <p>
        <strong>{holderOf(account)}</strong>
        <span className={style.muted}>{` · ${t('cc_card')} ${cardUid}`}</span>
      </p>
      <div className={style.worth}>
        <span>{t('ccb_available')}:</span>
        <strong>
          <small>CHF</small> {formatFrancs(availableCents)}
        </strong>
        <span className={style.muted}>{`${t('ccb_balance')}: ${formatChf(balanceCents)}`}</span>
        {allowNegative && (
          <span className={style.muted}>{t('ccb_negative_allowed', { limit: formatFrancs(creditLimitCents) })}</span>
        )}
      </div>
      {debitCents < chargeCents && (
        <Notice text={t('ccb_rest_other', { rest: formatFrancs(chargeCents - debitCents) })} />
      )}
    </>
  );
}

/** Waits for the guest's card, then takes what it can pay. */
export function CustomerCardDialog() {
  const t = useLanguageStore((state) => state.t);
  const { account, busy, reader } = useCustomerCardStore();
  const { chargeCents } = usePaymentAmounts();
  const [typed, setTyped] = useState('');
  const debitCents = account
    ? cardLegAmountCents({ wantedCents: chargeCents, availableCents: account.availableCents })
    : 0;
  const lookUp = () => void lookUpTypedUid(typed);
  return (
    <Dialog
      title={t('ccb_pay_title')}
      icon={IdCard}
      onClose={closeCustomerCardPay}
      actions={<IconButton icon={X} label={t('close')} quiet disabled={busy} onPress={closeCustomerCardPay} />}
      footer={
        account ? (
          <Button key="debit" kind="primary" main busy={busy} onPress={ccConfirmDebit}>
            {t('ccb_debit_btn', { amount: formatFrancs(debitCents) })}
          </Button>
        ) : (
          <Button key="look up" kind={typed ? 'primary' : 'secondary'} main busy={busy} onPress={lookUp}>
            {t('confirm')}
          </Button>
        )
      }
    >
      <div className={style.content}>
        {account ? (
          <Account account={account} debitCents={debitCents} />
        ) : (
          <>
            <div className={style.reader}>
              {reader === 'reads' && <Spinner large label={t('cc_scan_hint')} />}
              {reader === 'none' && <Notice text={t('cc_nfc_unavailable')} />}
            </div>
            <Field label={t('cc_manual_uid')}>
              <TextInput
                value={typed}
                onChange={setTyped}
                placeholder={t('example', { value: '04A1B2C3D4E5F6' })}
                keyboard="hex"
                capitals
                autoFocus
                onEnter={lookUp}
              />
            </Field>
          </>
        )}
      </div>
    </Dialog>
  );
}
