import { expect, test, vi } from 'vitest';
import { useCartStore } from '../cart/cartStore.ts';
import { useHostFunctions as playHost } from '../platform/host.ts';
import { askAboutMoney, pressAlertButton, showAlert, shownAlert, useNoticeStore } from '../platform/notices.ts';
import { useAuthStore } from '../session/authStore.ts';
import { fillHooks } from './wiring.ts';

test('only a register that is locked comes back locked, once the host has heard of it', async () => {
  const told: boolean[] = [];
  const setLocked = vi.fn(async (locked: boolean) => void told.push(locked)).mockRejectedValueOnce(new Error('away'));
  playHost({ setLocked } as never);
  fillHooks();
  for (const change of [{ isLoggedIn: true }, { isLocking: true }, { isLocked: true }, { isLoggedIn: false }]) {
    useAuthStore.setState(change);
    await vi.waitFor(() => expect(told.at(-1) ?? false).toBe(!!change.isLocking || !!change.isLocked));
  }
  useAuthStore.setState(useAuthStore.getInitialState());
});

test('what was asked before the register locked, or its session expired, waits for whoever comes next', () => {
  fillHooks();
  useAuthStore.setState({ isLoggedIn: true });
  const shown = () => shownAlert(useNoticeStore.getState());
  showAlert('Altersprüfung');
  useAuthStore.setState({ isLocking: true });
  useAuthStore.setState({ isLocking: false, isLocked: true });
  expect(shown()).toBeUndefined();
  showAlert('Falsche PIN');
  expect(shown()?.title).toBe('Falsche PIN');
  pressAlertButton(shown()?.id ?? 0, undefined);
  // A terminal that went on working asks whether a card was charged.
  askAboutMoney('Zahlung bestätigen', '', []);
  expect(shown()).toBeUndefined();
  useAuthStore.setState({ isLocked: false });
  expect(shown()?.title).toBe('Altersprüfung');
  useAuthStore.setState({ isLoggedIn: false });
  expect(shown()).toBeUndefined();
  useAuthStore.setState({ isLoggedIn: true });
  expect(shown()?.title).toBe('Altersprüfung');
});

test('whoever takes the register over does not find the ticket of guests who have not ordered yet', () => {
  fillHooks();
  const signIn = (id: string) => useAuthStore.setState({ user: { id } as never, isLoggedIn: true });
  const inCart = () => useCartStore.getState().loadedTicketId;
  signIn('sandra');
  useCartStore.getState().loadFromTicket({ id: 'huber', ticketNumber: 'T-9', tableNumber: '7', items: [] });
  useAuthStore.setState({ user: null, isLoggedIn: false });
  signIn('sandra');
  expect(inCart()).toBe('huber');
  signIn('noah');
  expect(inCart()).toBeNull();
});
