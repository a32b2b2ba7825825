import type { TimArchivedLogFile, TimLogFile } from '../../platform/modules/worldlineTim.ts';

/*
 * Which log files of the terminal the service gets, and when.
 */

export const TIM_LOG_UPLOAD_TIMEOUT_MIN_MS = 15_000;
export const TIM_LOG_UPLOAD_TIMEOUT_MAX_MS = 180_000;
export const TIM_LOG_RETRY_AFTER_FAIL_MS = 21_600_000;
export const TIM_LOG_REUPLOAD_NEWEST_MS = 21_600_000;
/** At start, a file that would take longer waits for a later run. */
export const TIM_LOG_STARTUP_MAX_TIMEOUT_MS = 30_000;
export const TIM_LOG_ARCHIVE_MAX_FILES_PER_RUN = 3;

/** Larger files are never sent. */
export const LARGEST_TIM_LOG = 20 * 1024 * 1024;
const BYTES_PER_SECOND = 51_200;

type Version = Pick<TimLogFile, 'size' | 'modifiedAt'>;
export type UploadMark = Version & { uploadedAt: number };
export type UploadFail = Version & { failedAt: number };

export function timLogUploadTimeoutMs(size: number): number {
  const bytes = Number.isFinite(size) && size > 0 ? size : 0;
  const wanted = TIM_LOG_UPLOAD_TIMEOUT_MIN_MS + 1000 * Math.ceil(bytes / BYTES_PER_SECOND);
  return Math.min(TIM_LOG_UPLOAD_TIMEOUT_MAX_MS, wanted);
}

/** What the names of one series of daily logs begin with; null for any other file. */
export const timLogFilePrefix = (filename: string): string | null =>
  /^(TimApi.*-)\d{8}\.log$/.exec(filename)?.[1] ?? null;

const isSameVersion = (one: Version | undefined, other: Version): boolean =>
  one?.size === other.size && one.modifiedAt === other.modifiedAt;

/** A time in the future comes from a clock that was wrong, and counts as long ago. */
const isWithin = (ms: number, at: number | undefined, now: number): boolean =>
  typeof at === 'number' && at <= now && now - at < ms;

const failedLately = (fail: UploadFail | undefined, file: Version, now: number): boolean =>
  isSameVersion(fail, file) && isWithin(TIM_LOG_RETRY_AFTER_FAIL_MS, fail?.failedAt, now);

export type UploadDecision = 'upload' | 'skip' | 'wait' | 'throttle';

export function decideTimLogUpload({
  file,
  mark,
  fail,
  isNewest,
  now,
  force,
}: {
  file: TimLogFile;
  mark?: UploadMark | undefined;
  fail?: UploadFail | undefined;
  /** It still grows. */
  isNewest: boolean;
  now: number;
  force?: boolean | undefined;
}): UploadDecision {
  if (force) return 'upload';
  if (isSameVersion(mark, file)) return 'skip';
  if (failedLately(fail, file, now)) return 'wait';
  return isNewest && isWithin(TIM_LOG_REUPLOAD_NEWEST_MS, mark?.uploadedAt, now) ? 'throttle' : 'upload';
}

/** Archived files that the service lacks, in the order in which to send them. */
export function pickArchivedTimLogs({
  entries,
  server,
  prefixes,
  fails,
  now,
}: {
  entries: readonly TimArchivedLogFile[];
  /** Sizes of the files that the service has, by name. */
  server: ReadonlyMap<string, number>;
  prefixes: readonly string[];
  fails: Readonly<Record<string, UploadFail>>;
  now: number;
}): { pick: TimArchivedLogFile[]; waiting: string[] } {
  const largest = new Map<string, TimArchivedLogFile>();
  for (const entry of entries) {
    const { filename, archive, size } = entry;
    if (typeof filename !== 'string' || typeof archive !== 'string') continue;
    if (!prefixes.some((prefix) => filename.startsWith(prefix))) continue;
    if (size > (largest.get(filename)?.size ?? -1)) largest.set(filename, entry);
  }
  const isMissing = ({ filename, size }: TimArchivedLogFile) => {
    const held = server.get(filename);
    return size <= LARGEST_TIM_LOG && (held === undefined || (size > 0 && held < size));
  };
  const missing = [...largest.values()]
    .filter(isMissing)
    .sort((one, other) => one.filename.localeCompare(other.filename));
  const waits = (entry: TimArchivedLogFile) => failedLately(fails[entry.filename], entry, now);
  return {
    pick: missing.filter((entry) => !waits(entry)),
    waiting: missing.filter(waits).map(({ filename }) => filename),
  };
}
