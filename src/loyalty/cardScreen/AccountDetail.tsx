/*
 * Shows one prepaid account in a dialog, with its entries at the left and its balance, credit
 * terms and next steps at the right. Nothing is changed here: the buttons ask the visit to start a
 * form, and the panel then shows that form in place of this dialog. The busy flag of the shared
 * card store locks the buttons that start a form, while closing stays possible.
 */
import { Plus } from 'lucide-react';
import { useStore } from 'zustand';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintDate, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatFrancs } from '../../money.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { type AccountEntry, type AccountWithEntries, holderOf } from '../balanceAccounts.ts';
import type { AccountsVisit } from './accountsVisit.ts';
import { CardLog, CardWorth, LogLine } from './CardDetail.tsx';
import { cardMoney } from './cardMoney.ts';

/**
 * A type without a key here is shown as its bare code by entryLabel.
 */
const ENTRY_KEYS: Readonly<Record<string, string>> = {
  PAYMENT: 'ccb_entry_payment',
  TOPUP: 'ccb_entry_topup',
  RELEASE: 'ccb_entry_release',
  PAYOUT: 'ccb_entry_payout',
  SETTING: 'ccb_entry_setting',
  REFUND: 'ccb_entry_refund',
};
/**
 * Only looked up for payments, where these two states say more than the type does.
 */
const HOLD_KEYS: Readonly<Record<string, string>> = { HELD: 'ccb_entry_held', RELEASED: 'ccb_entry_released' };

/**
 * The state wins over the type: a PAYMENT that is HELD gives "ccb_entry_held", while a PAYMENT in
 * a state without a key falls back to "ccb_entry_payment".
 */
function entryLabel(t: Translate, { type, status }: AccountEntry): string {
  const key = (type === 'PAYMENT' && HOLD_KEYS[status]) || ENTRY_KEYS[type];
  return key ? t(key) : type;
}

/**
 * The sign is set by hand and the amount formatted without it, so a minus cannot appear twice:
 * 1250 gives "+" and -1250 gives "-" before the same text. Zero gives an empty text, so such an
 * entry shows no amount.
 */
const signed = (cents: number): string => (cents ? `${cents > 0 ? '+' : '-'}${formatFrancs(Math.abs(cents))}` : '');

interface Props {
  account: AccountWithEntries;
  visit: AccountsVisit;
}

/** What a guest has on a card, how that came about, and what can be done with it. */
export function AccountDetail({ account, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const busy = useStore(visit.cards.store, (state) => state.busy);
  // This one permission opens the credit, payout and close buttons, while a top-up needs none
  // here. Payout also needs a balance above zero and closing one of exactly zero, so an account at
  // -500 cents offers neither.
  const mayChange = useAuthStore((state) => state.hasPermission('pos.tab_writeoff'));
  // The available amount comes with the account and is not worked out here from balance and limit.
  const { balanceCents, availableCents, allowNegative, creditLimitCents, entries } = account;
  // The limit is named only while the account may go below zero.
  const credit = allowNegative
    ? t('ccb_negative_allowed', { limit: formatFrancs(creditLimitCents) })
    : t('ccb_negative_off');
  return (
    <Dialog
      title={holderOf(account)}
      subtitle={`${t('cc_card')} ${account.cardUid}`}
      size="frame"
      onClose={visit.close}
    >
      <CardLog title={t('ccb_entries')}>
        {entries.length ? (
          <ul>
            {entries.map((entry) => (
              <LogLine
                key={entry.id}
                before={`${formatPrintDate(new Date(entry.createdAt), PAPER_LOCALE)} · `}
                what={entryLabel(t, entry)}
                after={entry.userName && ` · ${entry.userName}`}
                amount={signed(entry.amountCents)}
                isIn={entry.amountCents > 0}
              />
            ))}
          </ul>
        ) : (
          <p>{t('ccb_no_entries')}</p>
        )}
      </CardLog>
      <CardWorth
        label={t('ccb_balance')}
        cents={balanceCents}
        detail={
          <>
            {`${credit} · `}
            <b>{`${t('ccb_available')}: ${cardMoney(availableCents)}`}</b>
          </>
        }
        rarely={
          mayChange && (
            <>
              <Button disabled={busy} onPress={() => visit.startForm('credit')}>
                {t('ccb_credit')}
              </Button>
              {balanceCents > 0 && (
                <Button disabled={busy} onPress={() => visit.startForm('payout')}>
                  {t('ccb_payout')}
                </Button>
              )}
              {balanceCents === 0 && (
                <Button kind="remove" disabled={busy} onPress={() => visit.startForm('close')}>
                  {t('ccb_close')}
                </Button>
              )}
            </>
          )
        }
        next={
          <>
            <Button main onPress={visit.close}>
              {t('close')}
            </Button>
            <Button kind="primary" main icon={Plus} disabled={busy} onPress={() => visit.startForm('topup')}>
              {t('ccb_topup')}
            </Button>
          </>
        }
      />
    </Dialog>
  );
}
