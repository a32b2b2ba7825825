import { after, now, sleep } from '../../platform/clock.ts';
import { connectTcp, type TcpConnection, TcpError } from '../../platform/tcp.ts';
import { paperMs } from '../paperTime.ts';

/** A printer takes the call at once. One that is off says nothing, and everybody would wait for it. */
export const CONNECT_LIMIT_MS = 3000;
const ANSWER_LIMIT_MS = 15000;
/** So long a printer may take for a job: it counts as silent only once all its paper could be out. */
export const jobLimitMs = (bytes: Uint8Array): number => ANSWER_LIMIT_MS + Math.ceil(paperMs(bytes));
const PROBE_LIMIT_MS = 1000;
/** Some printers throw away what they have not printed yet when the connection closes. */
const OPEN_AFTER_WRITE_MS = 3000;
/** Some printers take a second call only to hang up at once. */
const HANGUP_MS = 100;
/** So long a job waits for a printer that refuses it: another register may be printing there. */
const REFUSED_LIMIT_MS = 5000;
const CALL_AGAIN_MS = 250;
/** So long a printer gets to notice the end of a connection before the next one. */
const CLOSING_LIMIT_MS = 1000;

/** A printer's one raw connection: many refuse a second, so the jobs that come while it is open go the same way. */
interface RawConnection {
  opened: Promise<TcpConnection>;
  /** However it ended; with the system's code after a failure. */
  ended: Promise<string | undefined>;
  /** It takes no further job. */
  isOver: boolean;
  /** Jobs that wait for their turn or for the printer. */
  jobs: number;
  /** The last of the jobs, one after the other. */
  lastWrite: Promise<unknown>;
}

const REFUSED = 'ECONNREFUSED';
/** What these mean as long as the printer has not got a byte. */
const CALL_FAILURES = new Map([
  ['ETIMEDOUT', 'EHOSTDOWN'],
  ['ECONNRESET', REFUSED],
]);

/** By host and port. */
const connections = new Map<string, RawConnection>();

/** Rejects with a `TcpError` when the work takes longer. */
async function within<Result>(ms: number, work: Promise<Result>): Promise<Result> {
  let stop = () => {};
  const late = new Promise<never>((_, reject) => {
    stop = after(ms, () => reject(new TcpError('ETIMEDOUT')));
  });
  return Promise.race([work, late]).finally(stop);
}

function open(host: string, port: number, limitMs: number): RawConnection {
  const where = `${host}:${port}`;
  const former = connections.get(where);
  let onClose: (error?: string) => void = () => {};
  const ended = new Promise<string | undefined>((resolve) => {
    onClose = resolve;
  });
  const connect = async () => {
    await former?.opened.catch(() => {});
    if (former) await within(CLOSING_LIMIT_MS, former.ended).catch(() => {});
    const tcp = await connectTcp(host, port, limitMs, { onClose }).catch(({ code }) => {
      throw new TcpError(CALL_FAILURES.get(code) ?? code);
    });
    await Promise.race([ended, sleep(HANGUP_MS)]);
    return tcp;
  };
  const connection: RawConnection = { opened: connect(), ended, isOver: false, jobs: 0, lastWrite: Promise.resolve() };
  connections.set(where, connection);
  connection.opened.catch(({ code }) => onClose(code));
  void ended.then(() => {
    connection.isOver = true;
    if (connections.get(where) === connection) connections.delete(where);
  });
  return connection;
}

function end(connection: RawConnection, atOnce: boolean): void {
  connection.isOver = true;
  connection.opened.then(
    (tcp) => tcp.close(atOnce),
    () => {},
  );
}

/** False when the connection ended before it was this job's turn. */
async function writeInTurn(connection: RawConnection, bytes: Uint8Array): Promise<boolean> {
  await connection.lastWrite;
  const start = now();
  // Whoever waits for the same connection shares its failure.
  const tcp = await connection.opened;
  if (connection.isOver) return false;
  const endedTooEarly = connection.ended.then((error) => {
    throw new TcpError(error ?? 'ECONNRESET');
  });
  await within(jobLimitMs(bytes) - (now() - start), Promise.race([tcp.write(bytes), endedTooEarly]));
  return true;
}

async function sendOn(connection: RawConnection, bytes: Uint8Array, onWritten: () => void): Promise<boolean> {
  connection.jobs++;
  try {
    const writing = writeInTurn(connection, bytes);
    connection.lastWrite = writing.catch(() => {});
    if (!(await writing)) return false;
    onWritten();
    const error = await Promise.race([connection.ended, sleep(OPEN_AFTER_WRITE_MS)]);
    if (error) throw new TcpError(error);
    if (connection.jobs === 1) end(connection, false);
    return true;
  } catch (error) {
    end(connection, true);
    throw error;
  } finally {
    connection.jobs--;
  }
}

/** Rejects with a `TcpError`. `onWritten` is called some seconds earlier, as soon as the bytes are on their way. */
export async function sendRawBytes(host: string, port: number, bytes: Uint8Array, onWritten = () => {}): Promise<void> {
  let refusedSince: number | undefined;
  for (;;) {
    const current = connections.get(`${host}:${port}`);
    const isShared = current && !current.isOver;
    const connection = isShared ? current : open(host, port, CONNECT_LIMIT_MS);
    try {
      if (await sendOn(connection, bytes, onWritten)) return;
      if (isShared) continue;
    } catch (error) {
      if (!(error instanceof TcpError) || error.code !== REFUSED) throw error;
    }
    refusedSince ??= now();
    if (now() - refusedSince >= REFUSED_LIMIT_MS) throw new TcpError(REFUSED);
    await sleep(CALL_AGAIN_MS);
  }
}

/** Whether anything listens there. A connection that is open says so; a job waits until the question is answered. */
export async function answersRaw(host: string, port: number): Promise<boolean> {
  const current = connections.get(`${host}:${port}`);
  if (current && !current.isOver) {
    return within(PROBE_LIMIT_MS, current.opened).then(
      () => true,
      () => false,
    );
  }
  const question = open(host, port, PROBE_LIMIT_MS);
  question.isOver = true;
  const answers = await question.opened.then(
    () => true,
    () => false,
  );
  end(question, false);
  return answers;
}
