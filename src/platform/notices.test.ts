/*
 * Puts toasts and alerts into the real notice store and checks which of them the selectors pick to
 * show. No clock is involved: a toast stays until it is removed or replaced. The store is shared
 * by the whole module, so its state is reset before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { holdAlerts, removeToast, shownAlert, shownToasts, showOnce, showToast, useNoticeStore } from './notices.ts';

// Ids are not reset and go on rising from test to test, so nothing here may rely on a fixed id.
beforeEach(() => useNoticeStore.setState(useNoticeStore.getInitialState()));
const shownNow = () => shownToasts(useNoticeStore.getState());
const shown = () => shownNow().map(({ text }) => text);

test('long toasts wait for each other, but an error waits for nothing', () => {
  showToast('Kundenpreise aus dem Zwischenspeicher', { long: true });
  showToast('Neue Nachricht', { long: true });
  showToast('Drucken fehlgeschlagen', { error: true });
  showToast('Aktualisiert');
  // The second long toast stays in the store but waits behind the first.
  expect(shown()).toEqual(['Kundenpreise aus dem Zwischenspeicher', 'Drucken fehlgeschlagen', 'Aktualisiert']);
});

test('while a guest pays, toasts come one at a time, since two would hide the amount; the newest error comes first', () => {
  showToast('Keine Verbindung zum Server', { long: true });
  showToast('Der Bon konnte nicht abgeglichen werden', { error: true });
  showToast('Bitte den Betrag prüfen', { error: true });
  useNoticeStore.setState({ isServing: true });
  const inTurn = [];
  // Ends once the store is empty; without the removal below it would never end.
  for (let [toast] = shownNow(); toast; [toast] = shownNow()) {
    expect(shownNow()).toHaveLength(1);
    inTurn.push(toast.text);
    removeToast(toast.id);
  }
  expect(inTurn).toEqual([
    'Bitte den Betrag prüfen',
    'Der Bon konnte nicht abgeglichen werden',
    'Keine Verbindung zum Server',
  ]);
});

test('a newer toast takes the place of the older one on the same subject at once', () => {
  showToast('Aktion gilt', { long: true, subject: 'promotion' });
  showToast('Neue Nachricht', { long: true });
  showToast('Aktion gilt nicht mehr', { long: true, subject: 'promotion' });
  showToast('Aktualisiert');
  showToast('Aktualisiert');
  // The replacement keeps place 0, so the other long toast still waits. A toast without a subject
  // goes by its text, hence one "Aktualisiert".
  expect(shown()).toEqual(['Aktion gilt nicht mehr', 'Aktualisiert']);
});

test('what staff have to read does not show on a locked register, where anybody could close it', () => {
  const shown = () => shownAlert(useNoticeStore.getState())?.title;
  holdAlerts(true);
  showOnce('sale', 'Zu viel bezahlt', '', () => {});
  // Raised after the hold, its id is above `heldUpTo`; being about money is what hides it.
  expect(shown()).toBeUndefined();
  holdAlerts(false);
  expect(shown()).toBe('Zu viel bezahlt');
  // Nor while another guest pays, who would be taken for the one it is about.
  useNoticeStore.setState({ isServing: true });
  expect(shown()).toBeUndefined();
  showOnce('this sale', 'Bon wurde geändert', '', () => {}, { ofOtherGuest: false });
  expect(shown()).toBe('Bon wurde geändert');
  useNoticeStore.setState({ isServing: false });
  // Both may show now, and the older comes first.
  expect(shown()).toBe('Zu viel bezahlt');
  // Nor does a tap beside it, meant for a product.
  expect(shownAlert(useNoticeStore.getState())?.dismissable).toBe(false);
});
