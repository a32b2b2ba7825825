import { Archive, ReceiptText, Search } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { readUncreditedTopups } from '../../loyalty/uncreditedTopups.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Button } from '../../ui/Button.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { NotLoaded } from '../../ui/lists/NotLoaded.tsx';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { Tabs } from '../../ui/Tabs.tsx';
import { LastKnown } from '../../unsent/LastKnown.tsx';
import { PendingParkList } from '../../unsent/PendingParkList.tsx';
import { RefundDialog } from '../refunds/RefundDialog.tsx';
import { finishOpenRefunds } from '../refunds/refundFlow.ts';
import { closeRefund } from '../refunds/refundStore.ts';
import { SplitBillDialog } from '../split/SplitBillDialog.tsx';
import { closeVoid } from '../voids/doStorno.ts';
import { StornoCustomerQuestion } from '../voids/StornoCustomerForm.tsx';
import { VoidDialog } from '../voids/VoidDialog.tsx';
import { createCourseStates } from './courseStates.ts';
import { OpenTicketRow } from './OpenTicketRow.tsx';
import { PeriodBar } from './PeriodBar.tsx';
import { ReceiptRow } from './ReceiptRow.tsx';
import { ReceiptView } from './ReceiptView.tsx';
import { canSeeReceiptHistory, type TicketsTab } from './receiptHistory.ts';
import style from './TicketsScreen.module.css';
import { handleArchiveOld } from './ticketActions.ts';
import { searchTickets } from './ticketSearch.ts';
import { createTicketsVisit } from './ticketsVisit.ts';

const TABS: readonly TicketsTab[] = ['bon', 'done', 'storno', 'return', 'all'];

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/**
 * Open tickets and finished receipts: where everything begins that somebody wants to do with one of them. Whose tables they
 * are depends on who looks, so whoever takes the register over begins a visit of his own.
 */
export function TicketsScreen(props: Props) {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} {...props} />;
}

function Visit({ onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [visit] = useState(createTicketsVisit);
  const [courses] = useState(() => createCourseStates(visit.store));
  const { tab, search, tickets, loading, failed, receiptSettings } = useStore(visit.store);
  const looksBack = useAuthStore(({ user }) => canSeeReceiptHistory(user)) && tab !== 'bon';
  const [split, setSplit] = useState<OrderRecord | null>(null);
  const [viewed, setViewed] = useState<OrderRecord | null>(null);
  const toCheckout = useCallback(() => onNavigate?.('POS'), [onNavigate]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens
  useEffect(() => {
    // A dialog that outlived the screen would open for whoever comes next.
    const stops = [courses.follow(), visit.open(), closeRefund, closeVoid];
    void readUncreditedTopups();
    void finishOpenRefunds(toCheckout);
    return () => {
      for (const stop of stops) stop();
    };
  }, []);

  const shown = searchTickets(tickets, search);
  const renderTicket = (ticket: OrderRecord): ReactNode =>
    tab === 'bon' ? (
      <OpenTicketRow ticket={ticket} courses={courses} visit={visit} toCheckout={toCheckout} onSplit={setSplit} />
    ) : (
      <ReceiptRow receipt={ticket} isDone={tab === 'done'} onView={setViewed} />
    );
  /** What stands in the list: tickets, and at its ends what concerns all of them. */
  const rows: { key: string; content: () => ReactNode }[] = shown.map((ticket) => ({
    key: ticket.id,
    content: () => renderTicket(ticket),
  }));
  const archive = (
    <div className={style.last}>
      <Button kind="quiet" icon={Archive} onPress={() => handleArchiveOld(visit)}>
        {t('archive_old')}
      </Button>
    </div>
  );
  if (tab === 'bon') rows.push({ key: 'archive', content: () => archive });

  const searchField = (
    <TextInput
      value={search}
      onChange={visit.type}
      placeholder={t('ticket_search')}
      label={t('ticket_search')}
      icon={Search}
      codes
      awaitsKeys
    />
  );

  // Whoever wants to undo a sale looks for it here.
  const takesBack = tab === 'storno' || tab === 'return';
  const isSearch = !!search.trim();
  const none = tab === 'bon' ? 'tickets_none_open' : 'tickets_none';
  const noneHint = isSearch ? 'sales_search_none_hint' : takesBack ? 'tickets_take_back_hint' : `${none}_hint`;
  return (
    <div className={style.screen}>
      <ScreenHead title={t('receipts_mgmt_title')} count={loading || failed ? null : shown.length} search={searchField}>
        <Tabs items={TABS.map((key) => ({ key, label: t(`tab_${key}`) }))} value={tab} onChange={visit.showTab} />
      </ScreenHead>
      <div className={style.body}>
        {looksBack && <PeriodBar visit={visit} />}
        {tab === 'bon' && <LastKnown />}
        {tab === 'bon' && <PendingParkList />}
        <div className={style.list}>
          {loading ? (
            <Spinner large />
          ) : shown.length ? (
            <VirtualGrid
              items={rows}
              keyOf={({ key }) => key}
              render={({ content }) => content()}
              list={tab}
              rowHeight={69}
            />
          ) : failed ? (
            <NotLoaded icon={ReceiptText} onRetry={visit.loadAnew} />
          ) : (
            <EmptyState
              icon={ReceiptText}
              title={t(isSearch ? 'search_none' : none)}
              hint={t(noneHint)}
              action={tab === 'bon' && !search ? archive : undefined}
            />
          )}
        </div>
      </div>
      {viewed && (
        <ReceiptView
          receipt={viewed}
          settings={receiptSettings}
          isDone={tab === 'done'}
          onClose={() => setViewed(null)}
        />
      )}
      {split && (
        <SplitBillDialog
          ticket={split}
          onClose={() => setSplit(null)}
          onOutdated={() => void visit.load()}
          onLoaded={toCheckout}
        />
      )}
      <VoidDialog />
      <RefundDialog toCheckout={toCheckout} />
      <StornoCustomerQuestion />
    </div>
  );
}
