/*
 * Drives the update store from the offer to the installation against a played host, without a real
 * device or browser window. `open` installs the host functions and starts watching; the tests then
 * change `device`, press alert buttons by their label and poll, since the store works on in the
 * background. What was asked of the host is collected in `downloads` and `installed`, which start
 * empty in each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import type { HostFunctions } from '../../../host/functions.ts';
import { apkUpdater } from '../../platform/apkUpdater.ts';
import { setClock } from '../../platform/clock.ts';
import { useHostFunctions as playHost } from '../../platform/host.ts';
import { pressAlertButton, useNoticeStore } from '../../platform/notices.ts';
import { postponeUpdate, startUpdate, useUpdateStore, watchForUpdates } from './updateStore.ts';

const offered = { version: '99.1', url: 'https://velnora.example/pos.apk', size: '48 MB', sha256: 'digest' };
/**
 * The host functions read this at each call, so a test can change the answer while the register is
 * already open.
 */
const device = {
  canInstall: true,
  download: { path: '/pos.apk' } as { path: string } | { failed: string; cancelled: boolean },
};
let downloads: unknown[];
let installed: string[];
const opened = vi.fn();
let stop = () => {};

/** The register opens, and the service offers this version. */
async function open(update = offered): Promise<void> {
  playHost({
    offeredUpdate: async () => update,
    canInstallUpdates: async () => device.canInstall,
    downloadUpdate: async (...asked: unknown[]) => {
      downloads.push(asked);
      return device.download;
    },
    installUpdate: async (path: string) => void installed.push(path),
  } as unknown as HostFunctions);
  stop = watchForUpdates();
  // `watchForUpdates` has just reset `offered` to null, so this waits for the check of this
  // opening and not for a leftover of the last one.
  await expect.poll(() => useUpdateStore.getState().offered).toEqual(update);
}

const alert = () => useNoticeStore.getState().alerts[0];
const press = (label: string) => {
  // Without an alert the defaults avoid a crash here, and the test fails at its next expectation
  // instead.
  const { id = 0, buttons = [] } = alert() ?? {};
  pressAlertButton(
    id,
    buttons.find((button) => button.label === label),
  );
};

beforeEach(() => {
  downloads = [];
  installed = [];
  vi.stubGlobal('window', { open: opened });
});
afterEach(() => {
  // Ends the watch and any wait for the permission, so neither reaches into the next test.
  stop();
  setClock();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  opened.mockClear();
  useNoticeStore.setState({ alerts: [] });
  Object.assign(device, { canInstall: true, download: { path: '/pos.apk' } });
});

test('a newer version is offered, fetched with its digest and installed', async () => {
  await open();
  expect(useUpdateStore.getState().visible).toBe(true);
  await startUpdate();
  await expect.poll(() => installed).toEqual(['/pos.apk']);
  expect(downloads).toEqual([[offered.url, 'digest']]);
});

test('"Später" holds until the next sign-in', async () => {
  const timers = holdTimers();
  await open();
  postponeUpdate();
  // Runs the hourly check by hand. It finds the same version again, but as `offered` is already
  // set, `visible` stays false.
  await Promise.all([...timers].map(({ run }) => run()));
  await expect.poll(() => useUpdateStore.getState().offered).toEqual(offered);
  expect(useUpdateStore.getState().visible).toBe(false);
  stop();
  // Opening anew stands for the next sign-in: `offered` starts at null, so the first find shows
  // the dialog again.
  await open();
  expect(useUpdateStore.getState().visible).toBe(true);
});

test('a cancelled download says nothing; a failed one can be tried again or left to the browser', async () => {
  await open();
  device.download = { failed: 'aborted', cancelled: true };
  await startUpdate();
  await expect.poll(() => useUpdateStore.getState().download).toBeNull();
  expect(alert()).toBeUndefined();

  device.download = { failed: 'Falsche Prüfsumme', cancelled: false };
  await startUpdate();
  await expect.poll(() => alert()?.text).toMatch(/erneut versuchen\.\n\nFalsche Prüfsumme$/);
  press('Erneut versuchen');
  // The third is the retry, after the cancelled and the failed download. The device still answers
  // with a failure, so another alert follows, whose browser button is pressed next.
  await expect.poll(() => downloads).toHaveLength(3);
  await expect.poll(alert).toBeDefined();
  press('Im Browser herunterladen');
  expect(opened).toHaveBeenCalledWith(offered.url, '_blank', 'noopener');
});

test('where nothing installs, the browser gets the package, but only from a safe address', async () => {
  device.canInstall = false;
  await open({ ...offered, url: 'http://velnora.example/pos.apk' });
  await startUpdate();
  expect(opened).not.toHaveBeenCalled();
  // Three buttons mark the failure alert; the question for the permission has only two.
  expect(alert()?.buttons).toHaveLength(3);
});

test('a permission that two questions find at once starts one download', async () => {
  const timers = holdTimers();
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('document', page);
  const allowed = vi.spyOn(apkUpdater, 'canRequestPackageInstalls').mockResolvedValue(false);
  await open();
  await startUpdate();
  press('Einstellungen öffnen');
  allowed.mockResolvedValue(true);
  // Coming back to the page starts one probe, and the held timers start another before the first
  // has its answer. Both hear yes, but the first to go on ends the watch, and the second then
  // stops at `ended`.
  page.dispatchEvent(new Event('visibilitychange'));
  for (const { run } of [...timers]) run();
  await expect.poll(() => installed).toHaveLength(1);
  expect(downloads).toHaveLength(1);
  // One call comes from `startUpdate` and one from each of the two probes, which proves that both
  // really asked.
  expect(allowed).toHaveBeenCalledTimes(3);
});
