import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { connectTcp, type TcpConnection, TcpError } from '../../platform/tcp.ts';
import {
  beginCollecting,
  buildDeviceResponse,
  type ExchangeHooks,
  endCollecting,
  handleDeviceRequest,
} from './deviceRequests.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { nexiLog } from './nexiLog.ts';
import { clearNexiPendingIf, movesMoney, pendingFromRequest, setNexiPending } from './nexiPending.ts';
import type { OpiAnswer } from './opiAnswers.ts';
import { frame, makeFrameReader } from './opiFrame.ts';
import type { OpiRequest } from './opiRequests.ts';
import { attributeOf, elementText, rootTag, startTag } from './opiText.ts';

export type NexiErrorCode = 'NEXI_BUSY' | 'NEXI_UNREACHABLE' | 'NEXI_PURCHASE_PENDING';

/** A request that brought no answer. */
export class NexiError extends Error {
  readonly code?: NexiErrorCode;
  /** The terminal may have carried the request out: nothing may be charged or credited again before it was asked. */
  readonly indeterminate: boolean;
  readonly requestId?: string;

  constructor(
    message: string,
    { code, indeterminate = false, requestId, cause }: Partial<NexiError> & { cause?: unknown } = {},
  ) {
    super(message, { cause });
    if (code) this.code = code;
    this.indeterminate = indeterminate;
    if (requestId) this.requestId = requestId;
  }
}

const LONGEST_MS = 600_000;
/** Receipt lines may follow the final answer. */
const SETTLE_MS = 400;

let busy = false;
export const isNexiBusy = (): boolean => busy;

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

/** How a message shows in the console. */
export const consoleTag = (message: string): string => rootTag(message) || message.slice(0, 60);

function noteFinal(xml: string): void {
  const reference = attributeOf(startTag(xml, 'Authorisation') ?? '', 'TrxReferenceNumber') ?? '-';
  const total = elementText(xml, 'TotalAmount') ?? '-';
  console.log(
    '[Nexi] final',
    rootTag(xml),
    attributeOf(xml, 'RequestType'),
    attributeOf(xml, 'OverallResult'),
    'ref',
    reference,
    'total',
    total,
  );
}

/**
 * Sends one request to the terminal and waits for its final answer, whatever that says. One at a time; a second one is
 * refused. Rejects with a `NexiError`, or with what is wrong with a frame.
 */
export async function exchange(
  config: NexiConfig,
  request: OpiRequest,
  idleMs: number,
  hooks: ExchangeHooks = {},
  longestMs = LONGEST_MS,
): Promise<OpiAnswer> {
  if (busy) throw new NexiError('nexi_busy', { code: 'NEXI_BUSY' });
  busy = true;
  const marker = movesMoney(request) ? pendingFromRequest(request, config) : null;

  return new Promise<OpiAnswer>((resolve, reject) => {
    let connection: TcpConnection | undefined;
    let written = false;
    let final: string | undefined;
    let finished = false;
    let stopIdle: Stop = () => {};
    const stopOverall = after(longestMs, () => {
      if (final !== undefined) finish();
      else unclear(text('nexi_too_long'));
    });
    const ctx = beginCollecting(request.id, hooks, touch);

    function touch(): void {
      if (finished) return;
      stopIdle();
      stopIdle = after(idleMs, () => {
        if (final !== undefined) finish();
        else noAnswer(text('nexi_no_response_idle'));
      });
    }

    function finish(error?: Error): void {
      if (finished) return;
      finished = true;
      stopIdle();
      stopOverall();
      busy = false;
      endCollecting();
      connection?.close();
      if (!error && final !== undefined) {
        noteFinal(final);
        resolve({ xml: final, ctx });
        return;
      }
      // What never went out cannot have moved money.
      const forgotten = marker && !written ? clearNexiPendingIf(request.id) : Promise.resolve();
      void forgotten.then(() => reject(error));
    }

    function unclear(why: string): void {
      if (finished) return;
      nexiLog('CH0 UNKNOWN OUTCOME', `${why} — RequestID ${request.id}`);
      if (marker && written) void setNexiPending(marker);
      const message = text('nexi_outcome_unclear', { why, id: request.id });
      finish(new NexiError(message, { indeterminate: true, requestId: request.id }));
    }

    const unreachable = (cause?: unknown) =>
      finish(new NexiError('nexi_terminal_unreachable', { code: 'NEXI_UNREACHABLE', cause }));
    const noAnswer = (why: string, cause?: unknown) => (written ? unclear(why) : unreachable(cause));

    function take(message: string): void {
      if (finished) return;
      touch();
      console.log('[Nexi] CH0 <-', consoleTag(message));
      nexiLog('CH0 <- (Terminal→Kasse)', message);
      const root = rootTag(message);
      if (root === 'DeviceRequest') {
        handleDeviceRequest(message);
        const answer = buildDeviceResponse(message, config.workstationId);
        nexiLog('CH0 -> DeviceResponse', answer);
        connection?.write(frame(answer)).catch(() => {});
      } else if (root === 'CardServiceResponse' || root === 'ServiceResponse') {
        if ((attributeOf(message, 'RequestID') ?? request.id) !== request.id) return;
        if (final === undefined) after(SETTLE_MS, () => finish());
        final = message;
      }
    }

    function closed(error?: string): void {
      if (finished) return;
      if (error) nexiLog('CH0 SOCKET ERROR', error);
      if (final !== undefined) return;
      noAnswer(text(error ? 'nexi_connection_failed' : 'nexi_connection_closed'), error && new TcpError(error));
    }

    async function send(): Promise<void> {
      const isMarked = !marker || (await setNexiPending(marker));
      if (finished) return;
      nexiLog(`CH0 -> Request an ${config.terminalIp}:${config.terminalPort}`, request.xml);
      const opened = await connectTcp(config.terminalIp, config.terminalPort, idleMs, {
        onData: makeFrameReader(take, finish),
        onClose: closed,
      });
      if (finished) {
        opened.close(true);
        return;
      }
      connection = opened;
      // The host may have been away before. A charge goes on without its marker only where the disk will not take it.
      if (!isMarked && marker) await setNexiPending(marker);
      if (finished) return;
      written = true;
      try {
        await opened.write(frame(request.xml));
      } catch (error) {
        // Only a connection that was gone before proves that nothing went out; a lost host proves nothing.
        if (error instanceof TcpError && error.code === 'ENOTCONN') written = false;
        throw error;
      }
    }

    touch();
    send().catch((error) => {
      nexiLog('CH0 SEND ERROR', messageOf(error));
      if (final === undefined) noAnswer(text('nexi_connection_failed'), error);
    });
  });
}
