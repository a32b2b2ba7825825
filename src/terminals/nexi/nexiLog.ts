import { after, now, sleep } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { connectTcp } from '../../platform/tcp.ts';
import { withoutCardNumbers } from './cardNumbers.ts';

/*
 * What register and terminal said to each other, for whoever has to find out later what happened. No caller waits for it
 * and none fails with it.
 */

const LOG_KEY = 'nexi_opi_log';
const JOURNAL_KEY = 'nexi_ejournal';
const LONGEST_LOG = 409600;
const LONGEST_JOURNAL = 307200;
const STORE_AFTER_MS = 500;
const SEND_LIMIT_MS = 20_000;

const entryOf = (tag: string, text: string): string =>
  `\n===== ${new Date(now()).toISOString()} ${tag} =====\n${withoutCardNumbers(text)}\n`;

/** Until the stored log was read, only what was noted since the start. */
let log = '';
let reading: Promise<void> | undefined;
let isStoring = false;

function readStoredLog(): Promise<void> {
  reading ??= storage.get(LOG_KEY).then(
    (stored) => {
      log = ((stored ?? '') + log).slice(-LONGEST_LOG);
    },
    () => {},
  );
  return reading;
}

async function storeLog(): Promise<void> {
  isStoring = false;
  await readStoredLog();
  await storage.set(LOG_KEY, log).catch(() => {});
}

export function nexiLog(tag: string, text: string): void {
  log = (log + entryOf(tag, text)).slice(-LONGEST_LOG);
  // One write for all that a burst brings.
  if (isStoring) return;
  isStoring = true;
  after(STORE_AFTER_MS, () => void storeLog());
}

export async function getNexiLog(): Promise<string> {
  await readStoredLog();
  return log;
}

export async function clearNexiLog(): Promise<void> {
  await readStoredLog();
  log = '';
  await storage.set(LOG_KEY, '');
}

/** Two entries may come at once, and each goes on top of the other. */
let journalling: Promise<void> = Promise.resolve();

function changeJournal(change: (journal: string) => string): Promise<void> {
  const changed = journalling.then(async () =>
    storage.set(JOURNAL_KEY, change((await storage.get(JOURNAL_KEY)) ?? '').slice(-LONGEST_JOURNAL)),
  );
  journalling = changed.catch(() => {});
  return changed;
}

export function appendEJournal(message: string): void {
  const entry = entryOf('E-Journal', message);
  changeJournal((journal) => journal + entry).catch(() => {});
}

export const getNexiEJournal = (): Promise<string> =>
  journalling
    .then(() => storage.get(JOURNAL_KEY))
    .then(
      (journal) => journal ?? '',
      () => '',
    );

export const clearNexiEJournal = (): Promise<void> => changeJournal(() => '');

/** Sends both to a support computer; answers the number of characters. Rejects with "timeout" after 20 s. */
export async function sendNexiLogTcp(address: string, port: number): Promise<number> {
  const text =
    `Velnora POS Nexi OPI Log — ${new Date(now()).toISOString()}\n${await getNexiLog()}\n\n` +
    `########## E-JOURNAL ##########\n${await getNexiEJournal()}\n`;
  let late = false;
  const send = async () => {
    const connection = await connectTcp(address, port, SEND_LIMIT_MS);
    if (!late) await connection.write(new TextEncoder().encode(text));
    connection.close(late);
    return text.length;
  };
  const limit = sleep(SEND_LIMIT_MS).then(() => {
    late = true;
    throw new Error('timeout');
  });
  return Promise.race([send(), limit]);
}
