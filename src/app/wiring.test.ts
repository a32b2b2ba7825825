import { expect, test } from 'vitest';
import { pressAlertButton, showAlert, shownAlert, useNoticeStore } from '../platform/notices.ts';
import { useAuthStore } from '../session/authStore.ts';
import { fillHooks } from './wiring.ts';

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
  expect(shown()).toBeUndefined();
  useAuthStore.setState({ isLocked: false });
  expect(shown()?.title).toBe('Altersprüfung');
  useAuthStore.setState({ isLoggedIn: false });
  expect(shown()).toBeUndefined();
  useAuthStore.setState({ isLoggedIn: true });
  expect(shown()?.title).toBe('Altersprüfung');
});
