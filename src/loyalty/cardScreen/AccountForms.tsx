/*
 * Holds the four forms that change a prepaid account, and the table from which the panel picks one
 * by its name. All of them share FormFrame, which puts the known facts at the left and the typing
 * at the right. Credit, payout and close go through PinForm, which collects a PIN, while a top-up
 * asks for none. What is typed lives in the form's own state and goes to the visit as text, so the
 * visit has to parse and check it. The visit's methods are handed on as bare functions and must
 * work without "this".
 */
import { type ReactNode, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { PadEntry } from '../../ui/fields/PadEntry.tsx';
import { PadField } from '../../ui/fields/PadField.tsx';
import { type AccountWithEntries, holderOf } from '../balanceAccounts.ts';
import style from './AccountForms.module.css';
import type { AccountForm, AccountsVisit } from './accountsVisit.ts';
import { Known, Whose } from './CardDetail.tsx';
import { cardMoney } from './cardMoney.ts';
import { PinEntry } from './PinEntry.tsx';

interface Props {
  account: AccountWithEntries;
  visit: AccountsVisit;
}

/**
 * What a form gives its frame on top of the account and the visit.
 */
interface FrameProps extends Props {
  titleKey: string;
  /** At the left, below whose card it is. */
  known: ReactNode;
  /** What is typed, at the right. */
  children: ReactNode;
}

/**
 * Closing the dialog calls leaveForm, not the visit's close as in AccountDetail, so it gives up
 * the form and not the whole account.
 */
function FormFrame({ account, visit, titleKey, known, children }: FrameProps) {
  const t = useLanguageStore((state) => state.t);
  return (
    <Dialog title={t(titleKey)} size="frame" onClose={visit.leaveForm}>
      <Known>
        <Whose name={holderOf(account)} label={t('ccb_balance')} amount={cardMoney(account.balanceCents)} />
        {known}
      </Known>
      {children}
    </Dialog>
  );
}

const QUICK_AMOUNTS = [20, 50, 100, 200];

/**
 * The amount stays text until the visit gets it, so half-typed input such as "12." can stand in
 * the field.
 */
function TopupForm({ account, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [amount, setAmount] = useState('');
  // Shared by the Enter key and the button, so both send the same amount.
  const confirm = () => visit.topUp(amount);
  return (
    <FormFrame account={account} visit={visit} titleKey="ccb_topup" known={<p>{t('ccb_topup_hint')}</p>}>
      <PadEntry
        keys="decimal"
        quickAmounts={QUICK_AMOUNTS}
        field={
          <Field label={t('ccb_amount_chf')}>
            <PadField
              kind="decimal"
              value={amount}
              onChange={setAmount}
              placeholder={t('example', { value: '50.00' })}
              autoFocus
              onEnter={confirm}
            />
          </Field>
        }
      >
        <Button main onPress={visit.leaveForm}>
          {t('cancel')}
        </Button>
        <Button main kind="primary" onPress={confirm}>
          {t('confirm')}
        </Button>
      </PadEntry>
    </FormFrame>
  );
}

/**
 * The children are left out because PinForm fills the right side itself with the PIN entry.
 */
interface PinFormProps extends Omit<FrameProps, 'children'> {
  /** Something else in the dialog takes an amount, and is typed first where the form begins with it. */
  amount?: 'first' | 'later';
  /**
   * Passed on to the PIN entry; only closing a card sets it.
   */
  danger?: boolean;
  /**
   * Gets the typed PIN. PinForm drops the promise, so the function must deal with its own
   * failures, or they end as unhandled rejections.
   */
  onConfirm: (pin: string) => Promise<void>;
}

/** A form that somebody answers for with the own PIN. */
function PinForm({ amount, danger = false, onConfirm, ...frame }: PinFormProps) {
  // Read from the rest and not taken out of it, because FormFrame needs the visit too and gets it
  // through the spread.
  const { visit } = frame;
  const t = useLanguageStore((state) => state.t);
  const busy = useStore(visit.cards.store, (state) => state.busy);
  // Belongs to the mounted form, so a form opened anew starts without a PIN. Focus goes to the PIN
  // unless the amount comes "first", so that two fields do not compete for it.
  const [pin, setPin] = useState('');
  return (
    <FormFrame {...frame}>
      <PinEntry
        pin={pin}
        onChange={setPin}
        withAmount={amount !== undefined}
        label={t('confirm')}
        danger={danger}
        busy={busy}
        autoFocus={amount !== 'first'}
        onCancel={visit.leaveForm}
        onConfirm={() => void onConfirm(pin)}
      />
    </FormFrame>
  );
}

/** How far below zero a guest may go. */
function CreditForm(props: Props) {
  const { account, visit } = props;
  const t = useLanguageStore((state) => state.t);
  // The account only gives the starting value. If it is loaded again while the form is open, the
  // user's choice stands.
  const [allowNegative, setAllowNegative] = useState(account.allowNegative);
  // The account keeps cents and the field takes francs: 15000 becomes "150".
  const [limit, setLimit] = useState(String(Math.round(account.creditLimitCents / 100)));
  // The limit field shows only while going below zero is allowed. Its text is kept in the state,
  // so switching off and on again brings it back.
  const known = (
    <>
      <div className={style.two}>
        {[false, true].map((allows) => (
          <Choice
            key={String(allows)}
            label={t(allows ? 'ccb_negative_on' : 'ccb_negative_off')}
            mark="radio"
            chosen={allows === allowNegative}
            onPress={() => setAllowNegative(allows)}
          />
        ))}
      </div>
      {allowNegative && (
        <Field label={t('ccb_limit_chf')}>
          <PadField kind="decimal" value={limit} onChange={setLimit} />
        </Field>
      )}
    </>
  );
  // The limit is passed along even when its field is hidden, so the visit decides by the flag
  // whether it counts.
  const confirm = (pin: string) => visit.setCredit(allowNegative, limit, pin);
  return <PinForm {...props} titleKey="ccb_credit" known={known} amount="later" onConfirm={confirm} />;
}

function PayoutForm(props: Props) {
  const { visit } = props;
  const t = useLanguageStore((state) => state.t);
  const busy = useStore(visit.cards.store, (state) => state.busy);
  // While this is set the amount is locked, so confirming again sends the same amount as before. A
  // running request locks it too.
  const repeats = useStore(visit.shown, (state) => state.repeatsPayout);
  const [amount, setAmount] = useState('');
  // This field takes the focus, which is why the form passes "first" to PinForm.
  const known = (
    <>
      <Field label={t('ccb_amount_chf')}>
        <PadField
          kind="decimal"
          value={amount}
          onChange={setAmount}
          placeholder={t('example', { value: '50.00' })}
          readOnly={busy || repeats}
          autoFocus
        />
      </Field>
      <p>{t('ccb_payout_hint')}</p>
    </>
  );
  const confirm = (pin: string) => visit.payOut(amount, pin);
  return <PinForm {...props} titleKey="ccb_payout" known={known} amount="first" onConfirm={confirm} />;
}

/**
 * There is no amount to type, so the PIN has the focus and closeCard, which takes just the PIN,
 * can be passed directly.
 */
function CloseForm(props: Props) {
  const t = useLanguageStore((state) => state.t);
  const known = <p>{t('ccb_close_hint')}</p>;
  return <PinForm {...props} titleKey="ccb_close" known={known} danger onConfirm={props.visit.closeCard} />;
}

/** What changes an account. */
export const accountForms: Readonly<Record<AccountForm, (props: Props) => ReactNode>> = {
  topup: TopupForm,
  credit: CreditForm,
  payout: PayoutForm,
  close: CloseForm,
};
