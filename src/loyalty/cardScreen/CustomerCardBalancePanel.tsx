/*
 * Draws the screen for guests who have paid in on a card, with the list, the scan and issue
 * dialogs, and the chosen account. Pressing a guest opens the account by its id through the visit,
 * and the dialog follows once the visit's store holds it. From there the form named in that store
 * takes the place of the account's detail, and the detail returns when the name is cleared.
 */
import { Plus, Search } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import type { BalanceAccount } from '../balanceAccounts.ts';
import { AccountDetail } from './AccountDetail.tsx';
import { accountForms } from './AccountForms.tsx';
import { createAccountsVisit } from './accountsVisit.ts';
import { CardsHead } from './CardsHead.tsx';
import type { CardScan } from './cardScan.ts';
import { GuestList } from './GuestList.tsx';
import { IssueDialog } from './IssueDialog.tsx';
import { ScanDialog } from './ScanDialog.tsx';

interface Props {
  scan: CardScan;
  /** Below the head: where one changes to the other kind of card. */
  sections: ReactNode;
  /** Opens another screen by its name. */
  onNavigate?: ((screen: string) => void) | undefined;
}

/** Guests who have paid in on a card. */
export function CustomerCardBalancePanel({ scan, sections, onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Created once, so the visit keeps the onNavigate of the first render. Without that function,
  // leaving for the "POS" screen does nothing.
  const [visit] = useState(() => createAccountsVisit(scan, () => onNavigate?.('POS')));
  const { list, known, busy, issuing } = useStore(visit.cards.store);
  // A form shows only together with an account; a form name alone draws nothing.
  const { account, form } = useStore(visit.shown);
  const mode = useStore(scan.store, (state) => state.mode);
  // Opens the cards after the first render, and again only if the visit changed, which it does not
  // while the screen is mounted.
  useEffect(() => visit.cards.open(), [visit]);

  // The credit text is added only for accounts that may go below zero, so a stored limit on others
  // stays out of the list.
  const detailOf = ({ cardUid, allowNegative, creditLimitCents }: BalanceAccount) => {
    const credit = t('ccb_negative_allowed', { limit: formatFrancs(creditLimitCents) });
    return `${t('cc_card')} ${cardUid}${allowNegative ? ` · ${credit}` : ''}`;
  };
  // Until the list is known, looking up stays the highlighted action; a list known to be empty
  // puts issuing first.
  const isEmpty = known === 'yes' && !list.length;
  // The capital letter matters, since JSX would take a lower-case name for an HTML element.
  // Without a form this is empty, and AccountDetail is drawn instead.
  const Form = form && accountForms[form];
  return (
    <>
      <CardsHead scan={scan}>
        {busy && <Spinner />}
        <Button kind={isEmpty ? 'primary' : 'secondary'} icon={Plus} disabled={busy} onPress={() => visit.ask('issue')}>
          {t('ccb_issue')}
        </Button>
        <Button
          kind={isEmpty ? 'secondary' : 'primary'}
          icon={Search}
          disabled={busy}
          onPress={() => visit.ask('lookup')}
        >
          {t('cc_lookup')}
        </Button>
      </CardsHead>
      {sections}
      <GuestList
        cards={visit.cards}
        emptyText={t('ccb_empty')}
        list="balance"
        detailOf={detailOf}
        centsOf={({ balanceCents }) => balanceCents}
        onPress={({ id }) => void visit.open(id)}
      />
      {mode && <ScanDialog scan={scan} title={t(mode === 'issue' ? 'ccb_issue' : 'cc_lookup')} />}
      {issuing && (
        <IssueDialog
          title={t('ccb_issue')}
          cardUid={issuing}
          busy={busy}
          onClose={visit.endIssue}
          onIssue={(...names) => void visit.issue(...names)}
        />
      )}
      {account && (Form ? <Form account={account} visit={visit} /> : <AccountDetail account={account} visit={visit} />)}
    </>
  );
}
