import { beforeEach, expect, test } from 'vitest';
import { holdAlerts, shownAlert, shownToasts, showOnce, showToast, useNoticeStore } from './notices.ts';

beforeEach(() => useNoticeStore.setState(useNoticeStore.getInitialState()));
const shown = () => shownToasts(useNoticeStore.getState().toasts).map(({ text }) => text);

test('long toasts wait for each other, but an error waits for nothing', () => {
  showToast('Kundenpreise aus dem Zwischenspeicher', { long: true });
  showToast('Neue Nachricht', { long: true });
  showToast('Drucken fehlgeschlagen', { error: true });
  showToast('Aktualisiert');
  expect(shown()).toEqual(['Kundenpreise aus dem Zwischenspeicher', 'Drucken fehlgeschlagen', 'Aktualisiert']);
});

test('a newer toast takes the place of the older one on the same subject at once', () => {
  showToast('Aktion gilt', { long: true, subject: 'promotion' });
  showToast('Neue Nachricht', { long: true });
  showToast('Aktion gilt nicht mehr', { long: true, subject: 'promotion' });
  showToast('Aktualisiert');
  showToast('Aktualisiert');
  expect(shown()).toEqual(['Aktion gilt nicht mehr', 'Aktualisiert']);
});

test('what staff have to read does not show on a locked register, where anybody could close it', () => {
  const shown = () => shownAlert(useNoticeStore.getState())?.title;
  holdAlerts(true);
  showOnce('sale', 'Zu viel bezahlt', '', () => {});
  expect(shown()).toBeUndefined();
  holdAlerts(false);
  expect(shown()).toBe('Zu viel bezahlt');
  // Nor while another guest pays, who would be taken for the one it is about.
  useNoticeStore.setState({ isServing: true });
  expect(shown()).toBeUndefined();
  showOnce('this sale', 'Bon wurde geändert', '', () => {}, { ofOtherGuest: false });
  expect(shown()).toBe('Bon wurde geändert');
  useNoticeStore.setState({ isServing: false });
  expect(shown()).toBe('Zu viel bezahlt');
  // Nor does a tap beside it, meant for a product.
  expect(shownAlert(useNoticeStore.getState())?.dismissable).toBe(false);
});
