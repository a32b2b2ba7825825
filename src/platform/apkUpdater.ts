import type { OfferedUpdate } from '../../host/updates.ts';
import { host, onHostEvent } from './host.ts';

export type { OfferedUpdate };

/** What the service's versions file says now, read without any cache; null when it names no version. */
export const readOfferedUpdate = async (): Promise<OfferedUpdate | null> => host().offeredUpdate();

class UpdateError extends Error {
  /** "cancelled" after `cancelDownload`. */
  readonly code: string | undefined;
  constructor(message: string, cancelled: boolean) {
    super(message);
    this.code = cancelled ? 'cancelled' : undefined;
  }
}

/** Fetches the register's new version and has the device install it. The host does both, and checks the package. */
export const apkUpdater = {
  /** Whether the device lets the register install packages; rejects where nothing could install one. */
  canRequestPackageInstalls: async (): Promise<boolean> => {
    if (!(await host().canInstallUpdates())) throw new Error('This device has no installer for updates.');
    return true;
  },
  /** Opens the device's page for that permission; no device with a host of its own has one. */
  openInstallPermissionSettings: async (): Promise<void> => {
    throw new Error('This device has no such settings.');
  },
  /**
   * Answers with the path of the package. Rejects when its digest is missing, is not the published one or does not
   * match, and with the code "cancelled" after `cancelDownload`.
   */
  downloadApk: async (url: string, sha256: string): Promise<string> => {
    const answer = await host().downloadUpdate(url, sha256);
    if ('failed' in answer) throw new UpdateError(answer.failed, answer.cancelled);
    return answer.path;
  },
  /** Hands a package that `downloadApk` has fetched to the device's installer. */
  installApk: async (path: string): Promise<void> => host().installUpdate(path),
  cancelDownload: async (): Promise<void> => host().cancelUpdate(),
  /** Reports the bytes so far and of the whole package, which is 0 when unknown; the answer ends it. */
  onProgress: (report: (received: number, total: number) => void): (() => void) =>
    onHostEvent('updateProgress', report),
};
