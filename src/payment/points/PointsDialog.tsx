import { Star, X } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useCustomerScans } from '../../loyalty/customerScans.ts';
import { formatChf } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { usePaymentAmounts } from '../paying/paymentStore.ts';
import style from './PointsDialog.module.css';
import type { PointsAccount } from './pointsAccounts.ts';
import {
  closePointsPayment,
  forgetPointsAccount,
  lookUpPoints,
  redeemableCents,
  redeemPoints,
  usePointsStore,
} from './pointsPayment.ts';

function Account({ account, payCents }: { account: PointsAccount; payCents: number }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <>
      {account.name && <strong>{`${account.name} (#${account.userNumber})`}</strong>}
      <span
        className={style.balance}
      >{`${t('vpoints_balance')}: ${account.vPointsBalance} ${t('vpoints_points', { count: account.vPointsBalance })}`}</span>
      <span className={style.worth}>
        {t('vpoints_redeemable')}: <strong>{formatChf(payCents)}</strong>
      </span>
    </>
  );
}

/** Asks whose points pay, and takes them. */
export function PointsDialog() {
  const t = useLanguageStore((state) => state.t);
  const { visit, account, message, busy } = usePointsStore();
  const { dueCents } = usePaymentAmounts();
  const [typed, setTyped] = useState(visit?.userNumber ?? '');
  useCustomerScans((userNumber) => {
    setTyped(userNumber);
    void lookUpPoints(userNumber);
  });
  const type = (text: string) => {
    setTyped(text);
    forgetPointsAccount();
  };
  const payCents = redeemableCents(account, dueCents);
  const lookUp = () => void lookUpPoints(typed);
  return (
    <Dialog
      title={t('pay_vpoints')}
      icon={Star}
      onClose={closePointsPayment}
      actions={<IconButton icon={X} label={t('close')} quiet disabled={busy} onPress={closePointsPayment} />}
      footer={
        <Button kind={payCents ? 'primary' : 'secondary'} main disabled={!payCents} onPress={redeemPoints}>
          {t('vpoints_redeem')}
        </Button>
      }
    >
      <Field label={t('vpoints_enter_id')}>
        <div className={style.ask}>
          <TextInput
            value={typed}
            onChange={type}
            placeholder={t('example', { value: '123456' })}
            keyboard="numeric"
            autoFocus
            onEnter={lookUp}
          />
          <Button kind={payCents ? 'secondary' : 'primary'} busy={busy} onPress={lookUp}>
            {t('vpoints_check')}
          </Button>
        </div>
      </Field>
      <div className={style.answer} role="status">
        {message}
        {account && <Account account={account} payCents={payCents} />}
      </div>
    </Dialog>
  );
}
