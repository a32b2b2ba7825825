/*
 * Draws the screen for guests who run up a bill: the head with its three actions, the guest list,
 * and whichever dialog the state calls for. The component decides little itself. Presses go to the
 * visit, which together with the scan changes the stores, and the stores bring up the scan, issue,
 * detail or write-off dialog.
 */
import { CreditCard, Plus, Search } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import type { CustomerCardTab } from '../customerCardTabs.ts';
import { CardsHead } from './CardsHead.tsx';
import type { CardScan } from './cardScan.ts';
import { GuestList } from './GuestList.tsx';
import { IssueDialog } from './IssueDialog.tsx';
import { ScanDialog } from './ScanDialog.tsx';
import { TabDetail, WriteOffDialog } from './TabDialogs.tsx';
import { openFor } from './tabAge.ts';
import { createTabsVisit } from './tabsVisit.ts';

interface Props {
  scan: CardScan;
  /** Below the head: where one changes to the other kind of card. */
  sections: ReactNode;
  /**
   * Only the function from the first render is used, since the visit is created once.
   */
  toCheckout: () => void;
}

/**
 * Has a title key for each scan mode that this screen can ask for.
 */
const TITLES = { issue: 'cc_issue', bill: 'cc_bill', lookup: 'cc_lookup' } as const;

/** Guests who run up a bill on a card and pay it in the end. */
export function CardTabs({ scan, sections, toCheckout }: Props) {
  const t = useLanguageStore((state) => state.t);
  // The initializer runs once, so the visit and its stores last as long as the screen. Creating it
  // in the body would lose the state at each render.
  const [visit] = useState(() => createTabsVisit(scan, toCheckout));
  const { list, known, busy, issuing } = useStore(visit.cards.store);
  // The tab stays set during a write-off, so the flag swaps one dialog for the other and they
  // never show together.
  const { tab, isWritingOff } = useStore(visit.shown);
  const mode = useStore(scan.store, (state) => state.mode);
  // The result of open goes back to React as the effect's cleanup, so it has to be a function or
  // nothing, not a promise.
  useEffect(() => visit.cards.open(), [visit]);

  const detailOf = (guest: CustomerCardTab) =>
    `${t('cc_card')} ${guest.cardUid} · ${guest.orderCount} ${t('cc_receipts', { count: guest.orderCount })} · ${t('cc_since')} ${openFor(guest)}`;
  // An empty list counts only once it is known, so the highlighted button does not jump while
  // loading. With no guests the highlight moves from billing to issuing.
  const isEmpty = known === 'yes' && !list.length;
  return (
    <>
      <CardsHead scan={scan}>
        <Button kind={isEmpty ? 'primary' : 'secondary'} icon={Plus} disabled={busy} onPress={() => visit.ask('issue')}>
          {t('cc_issue')}
        </Button>
        <Button icon={Search} disabled={busy} onPress={() => visit.ask('lookup')}>
          {t('cc_lookup')}
        </Button>
        <Button
          kind={isEmpty ? 'secondary' : 'primary'}
          icon={CreditCard}
          disabled={busy}
          onPress={() => visit.ask('bill')}
        >
          {t('cc_bill')}
        </Button>
      </CardsHead>
      {sections}
      <GuestList
        cards={visit.cards}
        emptyText={t('cc_empty')}
        list="tabs"
        detailOf={detailOf}
        centsOf={({ totalCents }) => totalCents}
        onPress={visit.show}
      />
      {mode && <ScanDialog scan={scan} title={t(TITLES[mode])} />}
      {issuing && (
        <IssueDialog
          title={t('cc_issue')}
          cardUid={issuing}
          busy={busy}
          onClose={visit.endIssue}
          onIssue={(...names) => void visit.issue(...names)}
        />
      )}
      {tab && !isWritingOff && <TabDetail tab={tab} visit={visit} />}
      {tab && isWritingOff && <WriteOffDialog tab={tab} visit={visit} />}
    </>
  );
}
