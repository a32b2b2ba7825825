/*
 * Leads a visit from a card's number to what it was asked for: the scan hands the number to
 * `goOn`, which looks up the tab and then issues the card, loads the bill or shows the tab.
 * Requests run through `alone` of the card list, one at a time, with failures told in one place.
 * Two stores carry the state: the list with `busy` and `issuing`, and the tab that is open in the
 * dialog. After a lookup or a bill, `awaitHere` decides whether the answer still belongs to the
 * guest at the desk.
 */
import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { TextParameters } from '../../i18n/texts.ts';
import { formatChf } from '../../money.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { findBalanceAccountByUid, holderOf } from '../balanceAccounts.ts';
import {
  type CustomerCardTab,
  findTabByCardUid,
  listCustomerCardTabs,
  openCustomerCardTab,
  writeOffCustomerCardTab,
} from '../customerCardTabs.ts';
import { billTab } from './billTab.ts';
import { tabFailureText } from './cardFailures.ts';
import { createCardList } from './cardList.ts';
import { isPin } from './cardMoney.ts';
import type { CardScan, ScanMode } from './cardScan.ts';

export type TabsVisit = ReturnType<typeof createTabsVisit>;

const text = (key: string, parameters?: TextParameters): string => useLanguageStore.getState().t(key, parameters);
const tellFailure = (error: unknown): void => showAlert(text('error'), tabFailureText(error));
const refuse = (key: string): void => showAlert(text('error'), text(key));

interface ShownTab {
  /** As it was when it was opened. */
  tab: CustomerCardTab | null;
  isWritingOff: boolean;
}

/** One visit to the guests who pay in the end. */
export function createTabsVisit(scan: CardScan, toCheckout: () => void) {
  const cards = createCardList(listCustomerCardTabs);
  const shown = createStore<ShownTab>(() => ({ tab: null, isWritingOff: false }));
  const { alone, isOpen, load } = cards;

  /** What comes late belongs to the guest before, once the dialog was closed or another guest's opened. */
  function awaitHere(): () => boolean {
    // Compared as an object, not by its id. A reload of the list leaves the shown tab alone, so it
    // does not make an answer count as late.
    const { tab } = shown.getState();
    return () => isOpen() && shown.getState().tab === tab;
  }

  async function bill(tab: CustomerCardTab): Promise<void> {
    // With 0 open tickets and a settledOrderId, the bill made earlier is fetched again.
    if (tab.orderCount <= 0 && !tab.settledOrderId) return showAlert(text('cc_err_empty'), holderOf(tab));
    if (!(await billTab(tab, awaitHere()))) return;
    // Comes after `billTab`, since a changed tab makes `awaitHere` answer false and the bill would
    // be dropped.
    shown.setState({ tab: null });
    toCheckout();
  }

  async function issueTo(uid: string, tab: CustomerCardTab | null, isAwaited: () => boolean): Promise<void> {
    if (tab) return showAlert(text('cc_err_already_open'), `${holderOf(tab)} · ${formatChf(tab.totalCents)}`);
    const { customerCardBalance } = useFeaturesStore.getState().features;
    const account = customerCardBalance ? await findBalanceAccountByUid(uid) : null;
    // Asked a second time because the lookup of the account took time of its own.
    if (!isAwaited()) return;
    if (account) showAlert(text('cc_issue'), text('ccb_err_in_use_as_balance', { name: holderOf(account) }));
    else cards.store.setState({ issuing: uid });
  }

  const goOn = (uid: string, mode: ScanMode): void =>
    void alone(async () => {
      // Taken before the first request, so it holds the dialog as it was when the number came.
      const isAwaited = awaitHere();
      const tab = await findTabByCardUid(uid);
      if (!isAwaited()) return;
      if (mode === 'issue') await issueTo(uid, tab, isAwaited);
      else if (!tab) showAlert(text('cc_err_not_found'), `UID ${uid}`);
      else if (mode === 'bill') await bill(tab);
      else shown.setState({ tab });
    }, tellFailure);

  return {
    cards,
    shown,
    ask: (mode: ScanMode): void => {
      // `alone` would drop a number that comes while something runs. When no card is held to the
      // reader, the scan ends without an alert.
      if (!cards.store.getState().busy)
        scan.start({ mode, staysOpen: false, onUid: goOn, failureText: tabFailureText });
    },
    show: (tab: CustomerCardTab | null) => shown.setState({ tab, isWritingOff: false }),
    bill: (tab: CustomerCardTab): Promise<void> => alone(() => bill(tab), tellFailure),

    endIssue: () => cards.store.setState({ issuing: null }),
    issue: (firstName: string, lastName: string): Promise<void> =>
      alone(async () => {
        const uid = cards.store.getState().issuing;
        if (!uid) return;
        const tab = await openCustomerCardTab(uid, firstName, lastName);
        // Cleared only after success: a failed try keeps the number and can be repeated.
        cards.store.setState({ issuing: null });
        showToast(`${text('cc_issued')}: ${holderOf(tab)}`);
        // Not awaited, so `busy` does not last until the list is there.
        void load();
      }, tellFailure),

    startWriteOff: (isWritingOff: boolean) => shown.setState({ isWritingOff }),
    /** Gives up what the guest owes. */
    writeOff: async (typedReason: string, pin: string): Promise<void> => {
      const { tab } = shown.getState();
      const reason = typedReason.trim();
      if (!isPin(pin)) return refuse('cc_err_pin_format');
      if (!reason) return refuse('cc_err_reason_required');
      if (!tab) return;
      // Wrong input was refused before this and sends nothing. When the request fails, the tab
      // stays shown for another try.
      await alone(async () => {
        const { writtenOffCents, orderCount } = await writeOffCustomerCardTab(tab, pin, reason);
        shown.setState({ tab: null, isWritingOff: false });
        const lost = `${formatChf(writtenOffCents)} (${orderCount} ${text('cc_receipts', { count: orderCount })})`;
        showToast(`${text('cc_written_off')}: ${lost}`);
        void load();
      }, tellFailure);
    },
  };
}
