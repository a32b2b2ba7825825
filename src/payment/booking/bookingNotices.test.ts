import { expect, test } from 'vitest';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { bookingNoticesOf } from './bookingNotices.ts';

const noticesOf = (booked: unknown, resaved?: unknown) =>
  bookingNoticesOf(booked, resaved, useLanguageStore.getState().t).map(({ title, message }) => `${title}: ${message}`);

test.each<[unknown, unknown?]>([
  [{ id: 'o1' }],
  [{ queued: true, id: 'k', _offline: true }],
  [null, 'x'],
  [{ paymentClamped: { originalSumCents: 4450, bookedSumCents: 4450, differenceCents: 0 }, registerLockBooking: 1 }],
  [{}, { ticketChangedElsewhere: { restoredItems: [], keptSeparate: null } }],
])('nothing to say about %j', (booked, resaved) => {
  expect(noticesOf(booked, resaved)).toEqual([]);
});

test('each thing that the service did otherwise is told, with its amounts', () => {
  const notices = noticesOf(
    {
      paymentClamped: { originalSumCents: 4500, bookedSumCents: '4450', differenceCents: 50 },
      registerLockBooking: { lockReason: 'DAY_CLOSE' },
      ticketGrewDuringPay: { paidCents: 1000, remainingCents: 250 },
      ticketCoveredDuringPay: { extraPaidCents: 900 },
    },
    {
      ticketChangedElsewhere: {
        keptSeparate: {
          items: [
            { quantity: 2, productName: ' Bier ', lineGrossCents: 900 },
            'x',
            { quantity: 0, productName: '', lineGrossCents: null },
          ],
          ticketNumber: 'T-9',
          tableNumber: null,
          totalCents: 900,
        },
        keptSeparateFailed: { items: 7 },
        restoredItems: [{ productName: 'Tee' }],
      },
    },
  );
  expect(notices.map((notice) => notice.split(':')[0])).toEqual([
    'Mehr erfasst als gebucht',
    'Kasse war gesperrt',
    'Bon wurde inzwischen erweitert',
    'Bon war schon gedeckt',
    ...Array(3).fill('Bon wurde während der Zahlung geändert'),
  ]);
  expect(notices[0]).toContain('Erfasst bzw. belastet: CHF 45.00. Gebucht: CHF 44.50.');
  expect(notices[4]).toContain('\n2× Bier (CHF 9.00)\n1× ?\n\nSie stehen auf dem neuen Bon T-9 an Tisch – (CHF 9.00)');
  expect(notices[6]).toContain('\n1× Tee\n');
});
