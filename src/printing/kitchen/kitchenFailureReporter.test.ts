import { expect, test, vi } from 'vitest';
import type { AlertButton } from '../../platform/notices.ts';
import { createKitchenFailureReporter } from './kitchenFailureReporter.ts';

test('staff are asked again as long as a bon does not print, each time about the same printers', async () => {
  const alerts: { text?: string | undefined; retry: AlertButton | undefined }[] = [];
  const answers = [
    async () => Promise.reject(new Error('no host')),
    async () => ({ printed: ['Bar'], failed: ['Küche'], failedPrinterIds: ['k'] }),
    async () => ({ printed: ['Küche'], failed: [], failedPrinterIds: [] }),
  ];
  const reprint = vi.fn(async () => answers.shift()?.() ?? Promise.reject(new Error('asked once too often')));
  const report = createKitchenFailureReporter({
    alert: (_title, text, buttons) => void alerts.push({ text, retry: buttons?.[1] }),
    t: (_key, parameters) => Object.values(parameters ?? {}).join(': '),
    reprint,
  });
  const order = { id: 'o', orderNumber: 'POS-7' };
  expect(report(order, 'Sonnegg', { failed: [] })).toBe(false);
  expect(report(order, 'Sonnegg', { failed: ['Küche', '', 'Bar'], failedPrinterIds: ['k', 'b'] })).toBe(true);
  for (const shown of [2, 3, 3]) {
    alerts.at(-1)?.retry?.onPress?.();
    await vi.waitFor(() => expect(alerts).toHaveLength(shown));
  }
  expect(alerts.map(({ text }) => text)).toEqual(['POS-7: Küche, Bar', 'POS-7: Küche, Bar', 'POS-7: Küche']);
  expect(reprint.mock.calls).toEqual([['k', 'b'], ['k', 'b'], ['k']].map((ids) => [order, 'Sonnegg', ids]));
});
