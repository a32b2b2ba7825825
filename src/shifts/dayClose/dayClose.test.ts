/*
 * Runs the day close against a demo service and a demo printer: counting, sealing, printing,
 * reopening and the ways in which each can be interrupted. The tests start an action, wait for the
 * alert it raises, press a button by its German text, then check the service's sealed days, the
 * printed lines and the visit's state. An action that asks something is not awaited before its
 * answer, since it would never end. Stores and clock are shared by the whole module, so they are
 * reset between tests.
 */
import { beforeEach, expect } from 'vitest';
import { closeDay, openDay } from '../../../demo/day/registerDay.ts';
import type { startDemoService } from '../../../demo/service.ts';
import { alert, done, press, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { formatPrintDate } from '../../i18n/printLocale.ts';
import { setClock } from '../../platform/clock.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { setApiSession } from '../../service/api.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { acquireTerminalLock } from '../../terminals/terminalLock.ts';
import { useRunningWork } from '../runningWork.ts';
import { currentHead } from './dayPrint.ts';
import { handleOpenRegister, handleXReport } from './registerActions.ts';
import type { DayCloseVisit } from './visit/dayCloseState.ts';
import { createDayCloseVisit, differenceCentsOf, isCountCurrent } from './visit/dayCloseVisit.ts';
import { settleEarlierClose } from './zClose/earlierClose.ts';
import { handleZReport } from './zClose/handleZReport.ts';
import { printLastSealed } from './zClose/sealedDay.ts';
import { lastSealed, sentClose } from './zClose/zCloseRecord.ts';
import { zCloseBody } from './zCloseRules.ts';

type Service = Awaited<ReturnType<typeof startDemoService>>;

/**
 * Title of the last question before sealing. The tests wait for it by its exact text.
 */
const CONFIRM = 'Kasse abschliessen (Z)?';

// These stores outlive a test. An alert, a queued sale or a closing flag left behind would change
// how the next close runs.
beforeEach(() => {
  setApiSession(useAuthStore.getState);
  useNoticeStore.setState({ alerts: [], toasts: [] });
  useOfflineQueueStore.setState({ queue: [], failed: [], isOnline: true });
  useRegisterStatusStore.setState(useRegisterStatusStore.getInitialState());
  useRunningWork.setState({ closing: false, opening: false });
});

/** The owner opens the day close. All tables have paid, 320 francs lie in the drawer. */
async function visitDayClose({ shop, printer }: Service) {
  await Promise.all([sentClose.read(), lastSealed.read()]);
  // A ticket that is still SAVED would bring up the question about open tickets, which just one
  // test wants.
  for (const order of shop.orders) if (order.ticketStatus === 'SAVED') order.ticketStatus = 'PAID';
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const theke = { id: 'p', type: 'network' as const, name: 'Theke', address: printer.address };
  usePrinterStore.setState({ printers: [theke], selectedPrinter: theke });
  const { visit, begin } = createDayCloseVisit();
  begin();
  // The summary arrives some time after begin. Its 32000 cents are the base for the differences
  // expected below.
  await until(() => expect(visit.getState().daySummary).toMatchObject({ expectedCashCents: 32000 }));
  return { visit, state: visit.getState };
}

/**
 * Goes through the same actions as the dialog and in its order: open, type, apply.
 */
function count(visit: DayCloseVisit, francs: string): void {
  const { openManualModal, typeCount, applyManual } = visit.getState();
  openManualModal();
  typeCount(francs);
  applyManual();
}

/**
 * Alerts appear after requests have run, so the title is awaited first; pressing at once could
 * meet no alert or the one before.
 */
async function answer(title: string, label: string): Promise<void> {
  await until(() => expect(alert()?.title).toBe(title));
  press(label);
}

/** The close of a counted day needs no answer. */
async function closed(): Promise<void> {
  await until(() => expect(done()).toBe('Tagesabschluss erfolgreich'));
  // Cleared so that a second close in the same test cannot pass on the message of the first.
  useNoticeStore.setState({ toasts: [] });
}

/**
 * Without a sheet this is an empty string, so a match fails plainly instead of throwing.
 */
const lastPaper = ({ printer }: Service): string => printer.sheets.at(-1)?.lines.join('\n') ?? '';

test('a counted day closes on paper, and the next one begins with its cash', async ({ service }) => {
  const { visit, state } = await visitDayClose(service);
  count(visit, '315');
  // 31500 counted less 32000 expected.
  expect(differenceCentsOf(state())).toBe(-500);

  const closing = handleZReport(visit);
  // A second tap while the first close still runs must not seal twice: just one sealed day is
  // expected below.
  void handleZReport(visit);
  await answer(CONFIRM, 'Endgültig abschliessen');
  await closed();
  await closing;
  expect(alert()).toBeUndefined();
  const { sealedDays, receiptArchive } = service.shop;
  expect([sealedDays.map((day) => day.differenceCents), state().statusLocked]).toEqual([[-500], true]);
  expect(lastPaper(service)).toMatch(/Ist \(gezählt\): +CHF 315\.00\nDifferenz: +CHF -5\.00/);
  await until(() => expect(receiptArchive).toMatchObject([{ receiptType: 'Z_REPORT', receiptNumber: 'Z-413' }]));
  // After a close that went through, no sent close is pending and the sealed day is marked as
  // told.
  expect([await sentClose.read(), (await lastSealed.read())?.isTold]).toEqual([null, true]);

  // The comma is accepted as decimal sign: 200,50 becomes 20050 cents, which is then all the cash
  // the new day expects.
  state().setOpeningInput('200,50');
  await handleOpenRegister(visit);
  expect([done(), state().statusLocked]).toEqual(['Kasse geöffnet', false]);
  await until(() => expect(lastPaper(service)).toMatch(/Anfangsbestand: +CHF 200\.50/));
  await until(() => expect(state().daySummary).toMatchObject({ expectedCashCents: 20050, orderCount: 0 }));
  // The count belonged to the closed day, so opening the next one must clear it.
  expect([state().countMode, state().manualTotal]).toEqual([null, '']);
});

// In both cases the service has sealed the day and just the answer fails, once. The register must
// find that out by itself, print the report and not seal again.
test.for(['lost', 'fault'] as const)('the day is sealed, and its answer is %s', async (kind, { service }) => {
  const { visit } = await visitDayClose(service);
  count(visit, '320');
  service.shop.failures = [{ kind, path: 'POST /pos/shift/close', times: 1 }];
  void handleZReport(visit);
  await answer(CONFIRM, 'Endgültig abschliessen');
  await closed();
  expect(lastPaper(service)).toMatch(/UMSATZ\nTotal: +CHF 73\.60/);
  expect(lastPaper(service)).toMatch(/Ist \(gezählt\): +CHF 320\.00\nDifferenz: +\+CHF 0\.00/);
  expect(service.shop.sealedDays).toHaveLength(1);
});

/** How far the register's clock is ahead of when the test began. */
function setAhead(ms: number): void {
  // Just the reading of the time is shifted. Delays still run on real timers, so a test can jump a
  // minute ahead without waiting for one.
  setClock({
    now: () => Date.now() + ms,
    random: Math.random,
    after: (delay, run) => {
      const timer = setTimeout(run, delay);
      return () => clearTimeout(timer);
    },
  });
}

test('a close that did not get through may still do so for a minute: until then, none follows it', async ({
  service: { shop, ...service },
}) => {
  const { visit } = await visitDayClose({ shop, ...service });
  count(visit, '320');
  // Without a number of times the failure holds until the list is emptied below.
  shop.failures = [{ kind: 'unreachable', path: 'POST /pos/shift/close' }];
  void handleZReport(visit);
  await answer(CONFIRM, 'Endgültig abschliessen');
  await answer('Fehler', 'OK');
  shop.failures = [];
  // The first close must have ended, or the next call would meet the running one instead of the
  // waiting period.
  await until(() => expect(useRunningWork.getState().closing).toBe(false));
  await handleZReport(visit);
  expect(alert()?.text).toMatch(/^Der Server hat nicht geantwortet/);
  press('OK');

  // 66 seconds lie just beyond the minute in which the first request might still arrive, so a new
  // close is let through.
  setAhead(66_000);
  void handleZReport(visit);
  await answer(CONFIRM, 'Endgültig abschliessen');
  await closed();
  expect(shop.sealedDays).toHaveLength(1);
  setClock();
});

test("a report ends when the service's clock says so", async ({ service }) => {
  // Taken from the real clock before the register's is set back, so it is the date a report would
  // bear if it trusted the register.
  const yesterday = formatPrintDate(new Date(Date.now() - 86_400_000), 'de-CH');
  setAhead(-86_400_000);
  const { visit } = await visitDayClose(service);
  await handleXReport(visit);
  const [, day] = /Erstellt am: +([\d.]+),/.exec(lastPaper(service)) ?? [];
  // The equal length proves that a full date was found; without it, a failed match would pass the
  // next check too.
  expect(day).toHaveLength(yesterday.length);
  expect(day).not.toBe(yesterday);
  setClock();
});

test('a restart may bring another clock, so the minute begins anew', async ({ service }) => {
  const { visit, state } = await visitDayClose(service);
  const body = zCloseBody('counted', 32000, '');
  const { daySummary: summary } = state();
  // A time of 0 is far more than a minute ago, and still the close is refused: the age by the
  // clock does not count for a record that this run did not send itself.
  await sentClose.change(() => ({ body, summary, wasDayClosed: false, at: 0, head: currentHead() }));
  await handleZReport(visit);
  expect(alert()?.text).toMatch(/^Der Server hat nicht geantwortet/);
  // Removed so that no pending close is left for the tests that follow.
  await sentClose.change(() => null);
});

/** The day is closed, but the line is down before anybody hears of it. */
async function closeUnheard({ shop }: Service, visit: DayCloseVisit): Promise<void> {
  void handleZReport(visit);
  await until(() => expect(alert()?.title).toBe(CONFIRM));
  // Set after the question has appeared, so the checks before it still get through. The two
  // entries for the current shift work in turn: one request is answered without delay, the later
  // ones fail. With the status unreachable as well, the register cannot learn that the day was
  // sealed.
  shop.failures = [
    { kind: 'lost', path: 'POST /pos/shift/close' },
    { kind: 'unreachable', path: '/pos/register/status' },
    { kind: 'slow', path: '/pos/shift/current', ms: 0, times: 1 }, // right before the close
    { kind: 'unreachable', path: '/pos/shift/current' },
  ];
  press('Endgültig abschliessen');
  await answer('Fehler', 'OK');
  await until(() => expect(useRunningWork.getState().closing).toBe(false));
  shop.failures = [];
}

test('a close that nobody heard of is told with its day at the next sign-in, and offers its report', async ({
  service,
}) => {
  const { visit } = await visitDayClose(service);
  count(visit, '320');
  await closeUnheard(service, visit);
  // The sheets so far, to show that telling of the close prints nothing until the report is asked
  // for.
  const printed = service.printer.sheets.length;
  void settleEarlierClose();
  await until(() => expect(alert()?.text).toMatch(/erfolgreich\n\nAbschlusstag: \d\d\.\d\d\.\d{4}$/));
  expect(service.printer.sheets).toHaveLength(printed);
  press('Z-Bericht drucken');
  await until(() => expect(lastPaper(service)).toMatch(/Ist \(gezählt\): +CHF 320\.00/));
});

test.for([true, false])(
  'a tap on Z comes to the close that nobody heard of first; opened again since: %s',
  async (isOpen, { service }) => {
    const { shop } = service;
    const { visit } = await visitDayClose(service);
    count(visit, '320');
    await closeUnheard(service, visit);
    // Another register opens the next day, so there is a new day for this tap to close after the
    // earlier one is told.
    if (isOpen) openDay(shop, 20000);
    const closing = handleZReport(visit);
    await until(() => expect(alert()?.text).toContain('Abschlusstag'));
    press('OK');
    // The count of 320 belonged to the earlier day, so the new one is uncounted and asks again. If
    // nothing was opened, the tap ends with the earlier close.
    if (isOpen) {
      await answer('Bargeld nicht gezählt', 'Ohne Zählung abschliessen');
      await answer(CONFIRM, 'Ohne Zählung abschliessen');
      await answer('Erfolgreich', 'OK');
    }
    await closing;
    expect(shop.sealedDays).toHaveLength(isOpen ? 2 : 1);
  },
);

test('a second Z of a closed day prints the first again, and says nothing of a count', async ({ service }) => {
  const { visit } = await visitDayClose(service);
  // A sum unlike the expected 320, so the paper shows whose count was printed.
  count(visit, '200');
  void handleZReport(visit);
  await answer(CONFIRM, 'Endgültig abschliessen');
  await closed();
  await until(() => expect(useRunningWork.getState().closing).toBe(false));
  void handleZReport(visit);
  await answer('Bargeld nicht gezählt', 'Ohne Zählung abschliessen');
  await answer(CONFIRM, 'Ohne Zählung abschliessen');
  await closed();
  expect(alert()).toBeUndefined();
  // The answer was to close without a count, yet the report shows 200: it comes from the day
  // sealed first.
  expect(lastPaper(service)).toMatch(/Ist \(gezählt\): +CHF 200\.00/);
});

test('without paper the report waits, also through a restart, until it is printed', async ({ service }) => {
  const { visit } = await visitDayClose(service);
  await service.printer.setTrouble('paperOut', true);
  void handleZReport(visit);
  await answer('Bargeld nicht gezählt', 'Ohne Zählung abschliessen');
  await answer(CONFIRM, 'Ohne Zählung abschliessen');
  await until(() => expect(alert()?.text).toContain('Drucken fehlgeschlagen'));
  // The report is still owed, so this alert must be answered and cannot be brushed aside.
  expect(alert()).toMatchObject({ dismissable: false });

  // The register ends here, and starts again.
  useNoticeStore.setState({ alerts: [] });
  // A restart loses what is in memory, such as alerts and the closing flag. The sealed day is read
  // from its record, so settling finds the report still waiting.
  useRunningWork.setState({ closing: false });
  void settleEarlierClose();
  await answer('Erfolgreich', 'Z-Bericht drucken');
  await until(() => expect(alert()?.text).toContain('Drucken fehlgeschlagen'));
  press('OK');
  // Pressing OK gives up the paper, which counts as told; the record stays, so it can be printed
  // later.
  await until(async () => expect(await lastSealed.read()).toMatchObject({ isTold: true }));

  // Who does without can still print it.
  const printed = service.printer.sheets.length;
  await service.printer.setTrouble('paperOut', false);
  await printLastSealed();
  expect(service.printer.sheets.length).toBeGreaterThan(printed);
  expect(lastPaper(service)).toMatch(/Soll \(erwartet\): +CHF 320\.00\nBargeld nicht gezählt\n-/);
  expect(alert()).toBeUndefined();
});

test('what was counted belongs to its day, whoever closed that', async ({ service: { shop, ...service } }) => {
  const { visit, state } = await visitDayClose({ shop, ...service });
  count(visit, '320');
  // Closed and opened straight at the service, as another register would do it, so this visit
  // hears of it just through its next request.
  closeDay(shop);
  openDay(shop, 10000);
  void handleZReport(visit);
  await answer('Bargeld nicht gezählt', 'Jetzt zählen');
  // The typed 320 is kept, but as it is no longer current it gives no difference for the new day.
  expect([isCountCurrent(state()), differenceCentsOf(state()), state().manualTotal]).toEqual([false, null, '320']);
  expect(shop.sealedDays).toHaveLength(1);
});

test('whoever finds the day closed or opened by another register sees how it stands', async ({ service }) => {
  const { shop } = service;
  const { visit, state } = await visitDayClose(service);
  closeDay(shop);
  void handleZReport(visit);
  await answer('Bargeld nicht gezählt', 'Jetzt zählen');
  expect(state().statusLocked).toBe(true);

  // The other register began with 100 francs, so the 200 typed here must not replace them: the
  // summary shows 10000.
  openDay(shop, 10000);
  state().setOpeningInput('200');
  await handleOpenRegister(visit);
  await until(() => expect(state()).toMatchObject({ statusLocked: false, daySummary: { expectedCashCents: 10000 } }));
});

test('a day that runs is not to be opened again while another register is locked', async ({ service }) => {
  const { state } = await visitDayClose(service);
  // A lock for a pause is not a closed day, so the refresh must not offer to open the register.
  Object.assign(service.shop.lock, { locked: true, lockReason: 'PAUSE' });
  await state().refreshRegisterStatus();
  expect(state().statusLocked).toBe(false);
});

test('a confirmed close seals the day that was asked about, and none that another register has begun meanwhile', async ({
  service,
}) => {
  const { shop } = service;
  const { visit, state } = await visitDayClose(service);
  const closing = handleZReport(visit);
  await answer('Bargeld nicht gezählt', 'Ohne Zählung abschliessen');
  await until(() => expect(alert()?.title).toBe(CONFIRM));
  // The day is exchanged between the question and its answer, when the earlier checks have already
  // passed.
  closeDay(shop);
  openDay(shop, 10000);
  press('Ohne Zählung abschliessen');
  await closing;
  // The one sealed day is the other register's, and the new day is left unlocked.
  expect([shop.sealedDays.length, shop.lock.locked, alert()?.title]).toEqual([1, false, 'Fehler']);
  await until(() => expect(state()).toMatchObject({ statusLocked: false, daySummary: { expectedCashCents: 10000 } }));
});

test('the day stays open while a terminal works, sales wait, or staff think better of it', async ({ service }) => {
  const { visit } = await visitDayClose(service);
  const release = acquireTerminalLock('worldline');
  // Awaited without an answer, because the refusal ends the close by itself.
  await handleZReport(visit);
  expect(alert()?.title).toBe('Terminal arbeitet noch');
  press('OK');
  release();

  const entry = { method: 'POST', data: {}, createdAt: 1, attempts: 0, failedAt: 1, resendAttempts: 0 };
  service.shop.failures = [{ kind: 'unreachable', path: '/pos/register/open' }];
  // An opening that is still queued has to reach the service before a close may follow it; here it
  // cannot, so the close stops.
  useOfflineQueueStore.setState({ queue: [{ ...entry, id: 'opening', url: '/pos/register/open' }] });
  await handleZReport(visit);
  expect(alert()?.text).toContain('Keine Internetverbindung');
  press('OK');
  useOfflineQueueStore.setState({ queue: [] });

  // Two failed requests, but just the first is an order. The print log must not be counted, hence
  // "1 Bestellung" below.
  const failed = ['/pos/orders', '/pos/orders/7/print-log'].map((url) => ({
    ...entry,
    id: url,
    url,
    failure: { lockReason: null },
  }));
  useOfflineQueueStore.setState({ failed });
  void handleZReport(visit);
  await until(() => expect(alert()?.text).toBe('1 Bestellung wartet auf Synchronisierung'));
  press('Abbrechen');
  await until(() => expect(useRunningWork.getState().closing).toBe(false));
  expect(service.shop.sealedDays).toEqual([]);
});

test('open tickets stay open when the day is closed all the same', async ({ service }) => {
  const { visit } = await visitDayClose(service);
  const ticket = service.shop.orders.find(({ ticketNumber }) => ticketNumber);
  // Set after the visit began, because visitDayClose marks saved tickets as paid.
  if (ticket) ticket.ticketStatus = 'SAVED';
  // With this rule the service seals a missing count as 0.00, and the register has to say so after
  // the close.
  service.shop.closeRules.sealsMissingCountAsZero = true;
  void handleZReport(visit);
  await answer('Bargeld nicht gezählt', 'Ohne Zählung abschliessen');
  await answer(CONFIRM, 'Ohne Zählung abschliessen');
  await until(() => expect(alert()?.text).toContain('Es ist noch 1 offene'));
  press('Trotzdem abschliessen');
  await until(() => expect(alert()?.text).toContain('«gezählt 0.00» versiegelt'));
  expect(ticket?.ticketStatus).toBe('SAVED');
});

test('an interim report says where it came out, and shows on the screen where there is no printer', async ({
  service,
}) => {
  const { visit, state } = await visitDayClose(service);
  await handleXReport(visit);
  // With a printer the toast names it, and no report is kept for the screen.
  expect([useNoticeStore.getState().toasts.at(-1)?.text, state().shownReport]).toEqual([
    'X-Rapport gedruckt: Theke',
    null,
  ]);
  // Without a selected printer the same action puts the text into shownReport, which opens the
  // report dialog.
  usePrinterStore.setState({ selectedPrinter: null });
  await handleXReport(visit);
  expect(state().shownReport).toMatch(/UMSATZ\nTotal: +CHF 73\.60\n/);
});
