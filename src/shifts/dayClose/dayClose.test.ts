import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { alert, press, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { useRunningWork } from '../runningWork.ts';
import { handleOpenRegister } from './registerActions.ts';
import { createDayCloseVisit, differenceCentsOf } from './visit/dayCloseVisit.ts';
import { handleZReport } from './zClose/handleZReport.ts';

type Service = { shop: Shop; printer: { address: string; sheets: { lines: string[] }[] } };

beforeEach(() => {
  useNoticeStore.setState({ alerts: [], toasts: [] });
  useOfflineQueueStore.setState({ queue: [], failed: [], isOnline: true });
  useRegisterStatusStore.getState().reset();
  useRunningWork.setState({ closing: false, opening: false });
});

/** The owner opens the day close; no table is open any more. */
async function visitDayClose({ shop, printer }: Service) {
  for (const order of shop.orders) if (order.ticketStatus === 'SAVED') order.ticketStatus = 'PAID';
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const theke = { id: 'p', type: 'network' as const, name: 'Theke', address: printer.address };
  usePrinterStore.setState({ printers: [theke], selectedPrinter: theke });
  const { visit, begin } = createDayCloseVisit();
  const leave = begin();
  await until(() => expect(visit.getState().daySummary).not.toBeNull());
  return { visit, leave, state: visit.getState };
}

async function answer(title: string, label: string): Promise<void> {
  await until(() => expect(alert()?.title).toBe(title));
  press(label);
}

const count = (visit: Awaited<ReturnType<typeof visitDayClose>>['visit'], text: string) => {
  visit.getState().openManualModal();
  visit.getState().typeCount(text);
  visit.getState().applyManual();
};

const paperOf = ({ printer }: Service): string => printer.sheets.at(-1)?.lines.join('\n') ?? '';

test('a counted day closes on paper, and the next one begins with its cash', async ({ service }) => {
  const { visit, state } = await visitDayClose(service);
  const expected = Number(state().daySummary?.expectedCashCents);
  count(visit, String((expected - 500) / 100));
  expect(differenceCentsOf(state())).toBe(-500);

  const closing = handleZReport(visit);
  void handleZReport(visit);
  await answer('Kasse abschliessen (Z)?', 'Endgültig abschliessen');
  await answer('Erfolgreich', 'OK');
  await closing;
  expect(alert()).toBeUndefined();
  const [sealed, ...more] = service.shop.sealedDays;
  expect([sealed?.differenceCents, more, state().statusLocked]).toEqual([-500, [], true]);
  expect(paperOf(service)).toMatch(/Differenz: +CHF -5\.00/);
  await until(() => expect(service.shop.receiptArchive).toMatchObject([{ receiptType: 'Z_REPORT' }]));
  await until(() => expect(differenceCentsOf(state())).toBeNull());

  state().setOpeningInput('200');
  await handleOpenRegister(visit);
  expect([alert()?.text, state().statusLocked]).toEqual(['Kasse geöffnet', false]);
  await until(() => expect(state().daySummary).toMatchObject({ expectedCashCents: 20000, orderCount: 0 }));
});
