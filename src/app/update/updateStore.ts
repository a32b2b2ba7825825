import { create } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { apkUpdater, type OfferedUpdate, readOfferedUpdate } from '../../platform/apkUpdater.ts';
import { every, type Stop } from '../../platform/clock.ts';
import { showAlert } from '../../platform/notices.ts';
import { openUrl } from '../../platform/opener.ts';
import { version } from '../../platform/version.ts';
import { watchInstallPermission } from './installPermission.ts';
import { isNewerVersion } from './isNewerVersion.ts';

const CHECK_MS = 3_600_000;

interface UpdateState {
  /** The newest version, when it is newer than this one. */
  offered: OfferedUpdate | null;
  /** The dialog shows. */
  visible: boolean;
  /** Bytes of the running download; `total` is 0 when unknown. */
  download: { received: number; total: number } | null;
}

export const useUpdateStore = create<UpdateState>(() => ({ offered: null, visible: false, download: null }));

const { getState: get, setState: set } = useUpdateStore;
const text = (key: string): string => useLanguageStore.getState().t(key);

async function check(): Promise<void> {
  const offered = await readOfferedUpdate().catch(() => null);
  if (!offered || !isNewerVersion(offered.version, version)) return;
  set({ offered, visible: get().visible || !get().offered });
}

/** Only a safe address leaves the register. */
function openInBrowser(): void {
  const url = get().offered?.url ?? '';
  if (url.startsWith('https://')) openUrl(url);
  else tellFailure();
}

function tellFailure(error?: unknown): void {
  const message = error instanceof Error && error.message ? `\n\n${error.message}` : '';
  showAlert(text('update_download_failed'), text('update_download_failed_msg') + message, [
    { label: text('update_later'), kind: 'cancel' },
    { label: text('update_retry'), onPress: () => void downloadAndInstall() },
    { label: text('update_open_browser'), onPress: openInBrowser },
  ]);
}

/** Fetches the offered package, has it checked, and hands it to the device's installer. */
export async function downloadAndInstall(): Promise<void> {
  const { offered, download } = get();
  if (!offered || download) return;
  set({ download: { received: 0, total: 0 } });
  try {
    const path = await apkUpdater.downloadApk(offered.url, offered.sha256);
    set({ download: null });
    await apkUpdater.installApk(path);
  } catch (error) {
    set({ download: null });
    if ((error as { code?: unknown } | null)?.code !== 'cancelled') tellFailure(error);
  }
}

let stopWaiting: Stop = () => {};

function askForPermission(): void {
  const openSettings = () => {
    apkUpdater.openInstallPermissionSettings().catch(() => {});
    stopWaiting();
    stopWaiting = watchInstallPermission(() => void downloadAndInstall());
  };
  showAlert(text('update_install_perm_title'), text('update_install_perm_msg'), [
    { label: text('update_later'), kind: 'cancel' },
    { label: text('update_open_settings'), onPress: openSettings },
  ]);
}

/** Installs the offered version; where nothing can, the browser gets its package. */
export async function startUpdate(): Promise<void> {
  try {
    if (await apkUpdater.canRequestPackageInstalls()) void downloadAndInstall();
    else askForPermission();
  } catch {
    openInBrowser();
  }
}

/** Until the next sign-in. */
export function postponeUpdate(): void {
  stopWaiting();
  set({ visible: false });
}

/** Looks for a newer version now and every hour, until the answer is called. */
export function watchForUpdates(): Stop {
  set({ offered: null });
  void check();
  const stops = [
    every(CHECK_MS, check),
    apkUpdater.onProgress((received, total) => {
      if (get().download) set({ download: { received, total } });
    }),
  ];
  return () => {
    for (const stop of stops) stop();
    postponeUpdate();
  };
}
