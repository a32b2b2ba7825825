/*
 * Sends the terminal's log files to the service in two kinds of run: one for the current files
 * that changed, one for archived files that the service lacks. Both queue in `inTurn`, so they
 * never overlap. A run lists the files, lets the rules choose, sends one file after the other and
 * notes the outcome in stored tables keyed by file name, which the next run reads. Current files
 * are compared with the marks kept here, archived ones with the service's own list. A file that
 * cannot be sent is noted in the result, and the run goes on with the next.
 */
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import type { TimLogFile } from '../../platform/modules/worldlineTim.ts';
import { fieldsOf, isRecord, recordsOf } from '../../platform/outsideData.ts';
import { type Stored, storedTable } from '../../platform/storedValues.ts';
import { api } from '../../service/api.ts';
import { useAuthStore } from '../../session/authStore.ts';
import {
  decideTimLogUpload,
  LARGEST_TIM_LOG,
  pickArchivedTimLogs,
  TIM_LOG_ARCHIVE_MAX_FILES_PER_RUN,
  timLogFilePrefix,
  timLogUploadTimeoutMs,
  type UploadFail,
  type UploadMark,
} from './timLogRules.ts';
import {
  isTimAvailable,
  timListArchivedLogFiles,
  timListLogFiles,
  timReadArchivedLogFile,
  timReadLogFileNamed,
} from './timTerminal.ts';

/*
 * The terminal's kit keeps logs; support and certification read them at the service.
 */

export const TIM_LOG_STATUS_PATH = '/pos/kiosk/tim-logs/status';

/**
 * Checks `size` alone. A time that is no number does no harm later, since the rules count it as
 * long ago.
 */
const readVersion = <Record>(stored: unknown): Record | undefined =>
  isRecord(stored) && typeof stored.size === 'number' ? (stored as unknown as Record) : undefined;

const marks = storedTable<UploadMark>('tim_log_upload_marks_v1', readVersion);
const fails = storedTable<UploadFail>('tim_log_upload_fails_v1', readVersion);
/**
 * Kept apart from `fails` because each table is trimmed to its own list of files: in one table, a
 * run for current files would drop the entries of archived ones.
 */
const archiveFails = storedTable<UploadFail>('tim_log_upload_archive_fails_v1', readVersion);

interface RunOptions {
  /** Gets a line for whoever looks on. */
  log?: ((line: string) => void) | undefined;
  /** Asked before each file. */
  shouldStop?: (() => boolean) | undefined;
}

interface ChangedOptions extends RunOptions {
  /** Sends every file, whatever was sent before. */
  force?: boolean | undefined;
  /** Files that would take longer wait for a later run. */
  maxTimeoutMs?: number | undefined;
}

interface ArchiveOptions extends RunOptions {
  maxFiles?: number | undefined;
}

/** Names the terminal to the service. */
export const timLogDeviceId = (suffix: string): string =>
  `${useAuthStore.getState().user?.restaurant?.id || 'pos'}:${suffix}`;

/**
 * Built anew for each run, since the run pushes into these arrays.
 */
const noChanged = () => ({
  uploaded: [] as string[],
  skipped: 0,
  failed: [] as string[],
  /** Held back after a failure. */
  waiting: [] as string[],
  /** Too large for this run. */
  postponed: [] as string[],
  throttled: 0,
  stopped: false,
});
export type LogUploads = ReturnType<typeof noChanged>;

/**
 * `missing` counts the files that may be sent now, without those in `waiting`; `remaining` is the
 * part of them that the run did not get to.
 */
const noArchived = () => ({
  archived: 0,
  missing: 0,
  uploaded: [] as string[],
  failed: [] as string[],
  waiting: [] as string[],
  remaining: 0,
  serverUnavailable: false,
  stopped: false,
});
export type ArchiveUploads = ReturnType<typeof noArchived>;

/**
 * A table that cannot be read counts as empty: files may then be sent again, but the run goes on.
 */
const readTable = <Item>(table: Stored<Record<string, Item>>): Promise<Record<string, Item>> =>
  table.read().catch(() => ({}));

/**
 * Gives the function that `change` applies to the table: a copy with this one entry added or
 * replaced.
 */
const withEntry =
  <Item>(name: string, item: Item) =>
  (table: Record<string, Item>): Record<string, Item> => ({ ...table, [name]: item });

/** Keeps the entries of files that still exist. */
const onlyOf =
  <Item>(files: readonly { filename: string }[], except?: string) =>
  (table: Record<string, Item>): Record<string, Item> =>
    Object.fromEntries(
      Object.entries(table).filter(([name]) => name !== except && files.some(({ filename }) => filename === name)),
    );

const kilobytes = (size: number): string => `${Math.round(size / 1024)} KB`;
const STOPPED = 'abgebrochen: Kartenzahlung läuft — Rest beim nächsten Lauf';

/**
 * The timeout follows the listed size: 1 MiB gets 15 + 21 = 36 seconds.
 */
const send = (deviceId: string, filename: string, content: string, size: number): Promise<unknown> =>
  api.post('/pos/kiosk/tim-logs', { deviceId, filename, content }, { timeout: timLogUploadTimeoutMs(size) });

/** Two runs at once would send a file twice. */
let lastRun: Promise<unknown> = Promise.resolve();
function inTurn<Result>(run: () => Promise<Result>): Promise<Result> {
  // Starts once the run before it has settled.
  const result = lastRun.then(run);
  // The queue keeps a version that cannot reject, otherwise one failed run would block those after
  // it. The caller still gets the error through `result`.
  lastRun = result.catch(() => {});
  return result;
}

/** Sends the terminal's logs that changed. Never fails; what failed is in the answer. */
export const uploadChangedTimLogs = (deviceId: string, options: ChangedOptions = {}): Promise<LogUploads> =>
  inTurn(() => runChanged(deviceId, options));

async function runChanged(
  deviceId: string,
  { force, log = () => {}, maxTimeoutMs = Number.POSITIVE_INFINITY, shouldStop }: ChangedOptions,
): Promise<LogUploads> {
  const result = noChanged();
  if (!isTimAvailable()) return result;
  let files: TimLogFile[];
  try {
    files = await timListLogFiles();
  } catch (error) {
    log(`TIM-Logs nicht lesbar: ${messageOf(error)}`);
    return result;
  }
  // Read once, before the loop. The decisions below rest on this state, not on what the loop
  // writes meanwhile.
  const [uploadedBefore, failedBefore] = await Promise.all([readTable(marks), readTable(fails)]);
  // On equal times the earlier file in the list stays. The result is one of the listed objects
  // itself, so `file === newest` can compare by identity; an empty list gives undefined.
  const newest = files.reduce<TimLogFile | undefined>(
    (latest, file) => (latest && latest.modifiedAt >= file.modifiedAt ? latest : file),
    undefined,
  );

  for (const file of files) {
    const { filename, size, modifiedAt } = file;
    // Asked between files, so an upload under way is finished first. `break` rather than `return`
    // keeps the trimming of the tables after the loop.
    if (shouldStop?.()) {
      result.stopped = true;
      log(STOPPED);
      break;
    }
    const decision = decideTimLogUpload({
      file,
      mark: uploadedBefore[filename],
      fail: failedBefore[filename],
      isNewest: file === newest,
      now: now(),
      force,
    });
    // Only the decision to upload reaches the size checks. With a limit of 30 seconds, 768,000
    // bytes just fit; one byte more takes 31 and is postponed.
    if (decision === 'skip') result.skipped += 1;
    else if (decision === 'throttle') result.throttled += 1;
    else if (decision === 'wait') result.waiting.push(filename);
    else if (size > LARGEST_TIM_LOG) {
      log(`${filename} übersprungen (${Math.round(size / 1048576)} MB > Limit)`);
      result.failed.push(filename);
    } else if (timLogUploadTimeoutMs(size) > maxTimeoutMs) result.postponed.push(filename);
    else
      try {
        const read = await timReadLogFileNamed(filename);
        if (!read) continue;
        await send(deviceId, read.filename, read.content, size);
        // The mark holds size and time as listed before the read. If the file grew meanwhile, the
        // next listing differs from the mark and the file is not skipped. An old failure entry
        // goes at the same time.
        await Promise.all([
          marks.change(withEntry(filename, { size, modifiedAt, uploadedAt: now() })),
          fails.change(onlyOf(files, filename)),
        ]);
        result.uploaded.push(filename);
        log(`hochgeladen: ${filename} (${kilobytes(size)})`);
      } catch (error) {
        result.failed.push(filename);
        // This version now waits six hours, while a changed one may go at once. After a forced run
        // the mark has to go as well: if it matched the file, later runs would skip it before
        // looking at the failure.
        await Promise.all([
          fails.change(withEntry(filename, { size, modifiedAt, failedAt: now() })),
          // Who sends all again wants this one again too.
          force && marks.change(onlyOf(files, filename)),
        ]);
        log(`Upload fehlgeschlagen: ${filename} — ${messageOf(error)}`);
      }
  }
  // Drops the entries of files that the terminal no longer lists, so the tables do not grow with
  // each new daily log.
  await Promise.all([marks.change(onlyOf(files)), fails.change(onlyOf(files))]);
  return result;
}

/** Sizes of the logs that the service has, by name; null when it does not tell. */
async function serverInventory(deviceId: string): Promise<Map<string, number> | null> {
  // Null and an empty map differ: null means unknown and stops the archive run, an empty map means
  // that the service has none and lets it send.
  try {
    const { data } = await api.get(TIM_LOG_STATUS_PATH, { params: { deviceId }, timeout: 15_000 });
    const { files } = fieldsOf(data);
    if (!Array.isArray(files)) return null;
    // An entry without a proper name or size is left out, so its file counts as missing.
    return new Map(
      recordsOf(files).flatMap(({ filename, size }) =>
        typeof filename === 'string' && typeof size === 'number' ? [[filename, size]] : [],
      ),
    );
  } catch {
    return null;
  }
}

/** Sends the logs of earlier days that the service lacks, a few at a time. Never fails. */
export const uploadArchivedTimLogs = (deviceId: string, options: ArchiveOptions = {}): Promise<ArchiveUploads> =>
  inTurn(() => runArchived(deviceId, options));

async function runArchived(
  deviceId: string,
  { log = () => {}, maxFiles = TIM_LOG_ARCHIVE_MAX_FILES_PER_RUN, shouldStop }: ArchiveOptions,
): Promise<ArchiveUploads> {
  const result = noArchived();
  if (!isTimAvailable()) return result;
  // Both lists are needed: the archive gives the candidates, the current files tell which series
  // are the terminal's own. If either fails, the run ends with nothing sent.
  const lists = await Promise.all([timListArchivedLogFiles(), timListLogFiles()]).catch((error) => {
    log(`TIM-Archiv nicht lesbar: ${messageOf(error)}`);
    return null;
  });
  if (!lists) return result;
  const [entries, current] = lists;
  result.archived = entries.length;
  // "TimApi-x-20260305.log" gives "TimApi-x-". Names without a date give an empty list, which
  // `flatMap` drops; the set removes repeats.
  const prefixes = [...new Set(current.flatMap(({ filename }) => timLogFilePrefix(filename) ?? []))];
  // Comes before the request, as there is nothing to compare without entries or prefixes.
  if (!entries.length || !prefixes.length) return result;
  const server = await serverInventory(deviceId);
  if (!server) {
    log('Server-Bestand nicht verfügbar — aus dem Archiv wird nichts gesendet');
    return { ...result, serverUnavailable: true };
  }
  const { pick, waiting } = pickArchivedTimLogs({
    entries,
    server,
    prefixes,
    fails: await readTable(archiveFails),
    now: now(),
  });
  Object.assign(result, { missing: pick.length, waiting });

  let tried = 0;
  // The picks are sorted by name, so within a series the oldest day goes first.
  for (const { filename, archive, size, modifiedAt } of pick.slice(0, maxFiles)) {
    if (shouldStop?.()) {
      result.stopped = true;
      log(STOPPED);
      break;
    }
    // Counted before the read, so a failed file counts as tried. Of five picks with a limit of
    // three, two remain; stopped before the second file, four remain.
    tried += 1;
    try {
      const read = await timReadArchivedLogFile(archive, filename);
      if (!read) continue;
      await send(deviceId, filename, read.content, size);
      // Success needs no mark here: the next run asks the service what it has. Only an earlier
      // failure is cleared.
      await archiveFails.change(onlyOf(entries, filename));
      result.uploaded.push(filename);
      log(`aus dem Archiv nachgesendet: ${filename} (${kilobytes(size)})`);
    } catch (error) {
      result.failed.push(filename);
      // Until six hours have passed, later runs list this version under `waiting` instead of
      // picking it.
      await archiveFails.change(withEntry(filename, { size, modifiedAt, failedAt: now() }));
      log(`Archiv-Upload fehlgeschlagen: ${filename} — ${messageOf(error)}`);
    }
  }
  result.remaining = pick.length - tried;
  await archiveFails.change(onlyOf(entries));
  return result;
}
