import { expect, test as plainTest } from 'vitest';
import { until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { pressAlertButton, shownAlert, useNoticeStore } from '../../platform/notices.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { renderLinesToText } from '../../printing/reportLines.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useShiftStore } from '../shiftStore.ts';
import { endShift } from './endShift.ts';
import { buildShiftXReportLines } from './shiftReportLines.ts';

const paper = (report: unknown): string[] =>
  renderLinesToText(
    buildShiftXReportLines({
      report,
      restaurantName: 'Café Sonnegg',
      width: 42,
      tPrint: useLanguageStore.getState().tPrint,
      locale: 'de-CH',
    }),
    42,
  ).map((line) => line.trim());

plainTest('a report without anything in it prints all the same', () => {
  const lines = paper('nothing');
  expect(lines).toEqual(
    expect.arrayContaining([
      expect.stringMatching(/^Mitarbeiter: +Ohne Zuordnung$/),
      expect.stringMatching(/^Netto: +0h 0min$/),
      expect.stringMatching(/^Brutto-Umsatz: +CHF 0.00$/),
      'Tagesabschluss erfolgt separat.',
    ]),
  );
  expect(lines.join('\n')).not.toMatch(/Ende|PAUSEN|KARTEN|Endbestand|NaN|undefined/);
});

plainTest('breaks, payments and the difference of the drawer stand as they are', () => {
  const text = paper({
    timing: { grossDurationMin: 135 },
    breaks: [
      { startedAt: '2026-03-01T09:05:00', endedAt: '2026-03-01T09:20:00', durationMin: 15, reason: 'Arzt' },
      { startedAt: '2026-03-01T11:00:00', reason: ' ' },
    ],
    paymentMix: [{ count: 2, amountCents: 1250, tipCents: 50 }],
    cash: { closingCashCents: 0, differenceCents: -500 },
  }).join('\n');
  expect(text).toMatch(/2h 15min/);
  expect(text).toContain('1. 09:05-09:20  15min (Arzt)\n2. 11:00-...  offen\n');
  expect(text).toMatch(/\? \(2\) +CHF 12.50\nTrinkgeld: +CHF 0.50/);
  expect(text).toMatch(/Endbestand: +CHF 0.00\nKassendifferenz: +CHF -5.00/);
  expect(paper({ cash: { differenceCents: 100 } }).join()).not.toContain('Kassendifferenz');
});

test('the shift ends on paper, and also without any; then its person is signed out', async ({
  service: { shop, printer },
}) => {
  const begin = async () => {
    await useAuthStore.getState().loginWithPin('sandra', '1111');
    await useShiftStore.getState().ensureStarted();
  };
  usePrinterStore.setState({ printers: [{ id: 'p', type: 'network', name: 'Theke', address: printer.address }] });
  await begin();
  expect(await endShift(31000, 'Trinkgeld separat', () => {})).toBe(true);
  await until(() => expect(printer.sheets.at(-1)?.lines.join('\n')).toMatch(/Endbestand: +CHF 310.00/));
  expect(useAuthStore.getState().isLoggedIn).toBe(false);

  // Nobody else keeps the report: it can still be had once there is paper.
  await begin();
  printer.troubles.add('paperOut');
  expect(await endShift(29000, '', () => {})).toBe(true);
  expect(useAuthStore.getState().isLoggedIn).toBe(false);
  printer.troubles.clear();
  const alert = shownAlert(useNoticeStore.getState());
  expect(alert?.text).toContain('kein Papier');
  pressAlertButton(alert?.id ?? 0, alert?.buttons[1]);
  await until(() => expect(printer.sheets.at(-1)?.lines.join('\n')).toMatch(/Endbestand: +CHF 290.00/));

  usePrinterStore.setState({ printers: [], selectedPrinter: null });
  await begin();
  shop.failures = [{ kind: 'refuse', path: '/end-and-print', times: 1 }];
  expect(await endShift(0, '', () => {})).toBe(false);
  expect(useAuthStore.getState().isLoggedIn).toBe(true);
  expect(await endShift(0, '', () => {})).toBe(true);
  expect(useNoticeStore.getState().toasts.at(-1)?.text).toContain('Kein Drucker');
  expect(useAuthStore.getState().isLoggedIn).toBe(false);
});
