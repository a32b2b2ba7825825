import { useAuthStore } from '../../session/authStore.ts';

/** At start, a file that would take longer waits for a later run. */
export const TIM_LOG_STARTUP_MAX_TIMEOUT_MS = 30_000;

export interface LogUploads {
  uploaded: readonly string[];
  failed: readonly string[];
  /** Held back after a failure. */
  waiting: readonly string[];
  /** Too large for this run. */
  postponed: readonly string[];
  stopped: boolean;
}

export interface ArchiveUploads {
  uploaded: readonly string[];
  failed: readonly string[];
  waiting: readonly string[];
  remaining: number;
  stopped: boolean;
}

/** Names the terminal to the service. */
export const timLogDeviceId = (suffix: string): string =>
  `${useAuthStore.getState().user?.restaurant?.id || 'pos'}:${suffix}`;

/** Sends the terminal's logs that changed. There are none yet. */
export const uploadChangedTimLogs = async (
  _deviceId: string,
  _options?: { maxTimeoutMs?: number; shouldStop?: () => boolean },
): Promise<LogUploads> => ({ uploaded: [], failed: [], waiting: [], postponed: [], stopped: false });

/** Sends the logs of earlier days that the service lacks. There are none yet. */
export const uploadArchivedTimLogs = async (
  _deviceId: string,
  _options?: { shouldStop?: () => boolean },
): Promise<ArchiveUploads> => ({ uploaded: [], failed: [], waiting: [], remaining: 0, stopped: false });
