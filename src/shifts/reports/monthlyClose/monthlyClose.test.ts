/*
 * Checks the printed monthly close against the fixture service and the fixture printer, by reading
 * the toasts, the archive and the lines on the sheets. The first test is one continuing story
 * through printCloseOfMonth: no printer, a refused request, a success, then no paper. Its steps
 * share the stores and the archive, so their order matters. The second test calls
 * printMonthlyClose directly with handmade reports, to see how absent and filled fields come out.
 */
import { expect } from 'vitest';
import { until } from '../../../../fixtures/checkout.ts';
import { test } from '../../../../fixtures/shop.ts';
import { useNoticeStore } from '../../../platform/notices.ts';
import { usePrinterStore } from '../../../printing/printerStore.ts';
import { useAuthStore } from '../../../session/authStore.ts';
import { printCloseOfMonth } from './printCloseOfMonth.ts';
import { printMonthlyClose } from './printMonthlyClose.ts';

const lastToast = () => useNoticeStore.getState().toasts.at(-1)?.text;
const useCounterPrinter = (address: string) => {
  const printer = { id: 'p', type: 'network', name: 'Theke', address } as const;
  usePrinterStore.setState({ printers: [printer], selectedPrinter: printer });
  return printer;
};

test('a month is printed and kept; without a printer or an answer, the owner hears why not', async ({
  service: { shop, printer },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  // Forty days back is sure to fall in an earlier month, as no month has more than 31 days.
  const month = new Date(Date.now() - 40 * 86_400_000).toISOString().slice(0, 7);
  usePrinterStore.setState({ printers: [], selectedPrinter: null });
  await printCloseOfMonth(month);
  expect(lastToast()).toBe('Kein Drucker konfiguriert');
  // The printer is checked before anything is fetched, so the service must not have been asked.
  expect(shop.requests.some(({ url }) => url.includes('monthly-close'))).toBe(false);

  useCounterPrinter(printer.address);
  // Only one request is refused, so the same call goes through the next time.
  shop.failures = [{ kind: 'refuse', path: 'monthly-close', times: 1 }];
  await printCloseOfMonth(month);
  expect(lastToast()).toBe('Monatsabschluss konnte nicht geladen werden');

  await printCloseOfMonth(month);
  expect(lastToast()).toBe('Monatsabschluss gedruckt');
  // The copy for the archive is sent without being awaited, so it may arrive after the toast.
  await until(() =>
    expect(shop.receiptArchive).toMatchObject([{ receiptNumber: `MZ-${month}`, staffName: 'Sandra Keller' }]),
  );
  const paper = printer.sheets.at(-1)?.lines.join('\n') ?? '';
  expect(paper).toMatch(/Umsatz-Delta: +\+CHF 0\.00\nBestell-Delta: +\+0\n/);
  // No amount is torn apart, however large the month was.
  expect(paper.split('\n').filter((line) => /CHF$|^ *\d[\d']*\.\d\d/.test(line))).toEqual([]);

  // The failed print must leave the archive with just the copy from before, since a copy is sent
  // only after a sheet has been printed.
  printer.troubles.add('paperOut');
  await printCloseOfMonth(month);
  expect(lastToast()).toMatch(/^Der Drucker hat kein Papier/);
  expect(shop.receiptArchive).toHaveLength(1);
});

test('what the answer lacks is left out or stands as zero', async ({ service: { printer } }) => {
  const device = useCounterPrinter(printer.address);
  // Without a user there is no restaurant name to borrow, so the heading falls back to the fixed
  // one.
  useAuthStore.setState({ user: null });
  const print = async (report: object) => {
    await printMonthlyClose({ month: '2026-11', ...report }, device);
    return printer.sheets.at(-1)?.lines.join('\n') ?? '';
  };
  const bare = await print({});
  expect(bare).toMatch(/^ *Velnora POS\n/);
  expect(bare).toContain('November 2026');
  expect(bare).toMatch(/Umsatz-Delta: +\+CHF 0\.00/);
  expect(bare).not.toMatch(/Trinkgeld|ZAHLUNGSARTEN|MWST|TAGES-Z \(|Ohne Z|NaN|undefined/);

  const full = await print({
    location: { restaurantName: 'Café Sonnegg', name: 'Café Sonnegg' },
    ordersBasis: {
      totalRevenueCents: 1234560,
      tipCents: 500,
      taxBreakdown: [
        { ratePercent: 2.6, grossCents: 0, netCents: 1000, taxCents: 81 },
        { ratePercent: 8.1, grossCents: 12345680, netCents: 11420611, taxCents: 925069 },
      ],
    },
    reconciliation: { revenueDeltaCents: -1250, orderCountDelta: -2, missingCloseDays: ['2026-11-03', '2026-11-04'] },
  });
  // The location's own name equals the business name here, so its second line is left out.
  expect(full.match(/Café Sonnegg/g)).toHaveLength(1);
  expect(full).toContain(`Brutto Total:${' '.repeat(16)}CHF 12'345.60`);
  // The first rate came with a gross of 0 and is expected as 10.81, which is its net and tax
  // together: 1000 + 81 cents.
  expect(full).toMatch(/\n2\.6% +10\.81 +10\.00 +0\.81\n8\.1% +123'456\.80 +114'206\.11 +9'250\.69\n/);
  expect(full).toMatch(/Umsatz-Delta: +CHF -12\.50\nBestell-Delta: +-2\n/);
  expect(full).toContain('Ohne Z-Abschluss: 2026-11-03, 2026-11-04');
});
