import { expect, test } from 'vitest';
import { pressAlertButton, showAlert, shownAlert, useNoticeStore } from '../platform/notices.ts';
import { useAuthStore } from '../session/authStore.ts';
import { fillHooks } from './wiring.ts';

test('what was asked before the register locked waits until it is unlocked', () => {
  fillHooks();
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
});
