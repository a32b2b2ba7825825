import { after, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { type UsbModemEvents, usbModem } from '../../platform/modules/usbModem.ts';
import { storage } from '../../platform/storage.ts';
import { resolveAndShowCaller } from '../callers/callerCard.ts';
import { type CallerIdResult, classifyModemLine, decideAfterCall, gciForMode, type ModemMode } from './callerIdLine.ts';
import { modemCommands } from './modemCommands.ts';
import { published } from './published.ts';
import { rememberCalls } from './recentCalls.ts';

/*
 * A voice modem on the shop's telephone line never answers: it only tells of each ring, and after the first one who calls.
 * It has to know which of two ways of sending the caller the line uses. The automatic mode tries the other way after a call
 * without a caller, and keeps the one that first brings one.
 */

/** "1" when a modem at the register reports calls. */
export const USBMODEM_ENABLED_KEY = 'pos_usbmodem_enabled';
export const USBMODEM_MODE_KEY = 'pos_usbmodem_mode';
/** The country code that suits the line, once a call has shown which. */
export const USBMODEM_GCI_KEY = 'pos_usbmodem_gci';

export interface ModemMonitorState {
  status: 'off' | 'searching' | 'permission' | 'starting' | 'ready' | 'error';
  mode: ModemMode;
  /** The country code that the modem runs with. */
  gci: string | null;
  /** The automatic mode has found its code. */
  learned: boolean;
  /** It has gone over to the other way, and waits for a call that proves it. */
  retrying: boolean;
  error: string | null;
}

const timings = { callEndMs: 8000, cmdTimeoutMs: 3000, attachDelayMs: 1500 };

export function setUsbModemTimingsForTest(changes: Partial<typeof timings>): void {
  Object.assign(timings, changes);
}

const state = published<ModemMonitorState>({
  status: 'off',
  mode: 'auto',
  gci: null,
  learned: false,
  retrying: false,
  error: null,
});
export const getUsbModemState = state.get;
export const onUsbModemState = state.on;
const update = (changes: Partial<ModemMonitorState>) => state.set({ ...state.get(), ...changes });
const fail = (error: string) => update({ status: 'error', error });
const warn = (what: string, error?: unknown) =>
  console.warn(`[UsbModem] ${what}`, ...(error ? [messageOf(error)] : []));

let isOn = false;
let learnedCode: string | null = null;
/** Counts up whenever what runs at the modem has lost its sense. */
let generation = 0;
let call: { rings: number; cid: boolean } | null = null;
let stopCallTimer: Stop = () => {};
let stopAttachTimer: Stop = () => {};
let stopEvents: Stop | undefined;
const isNewCall = rememberCalls();
const commands = modemCommands(
  async (command) => {
    const module = usbModem.get();
    if (!module) throw new Error('native_missing');
    await module.write(command);
  },
  () => timings.cmdTimeoutMs,
);

const store = (key: string, value: string, failure: string) =>
  void storage.set(key, value).catch((error) => warn(failure, error));

/** Sends these one after the other. True when the modem has taken them all, and nothing has come between. */
async function sendAll(lines: string[], failure: string): Promise<boolean> {
  const started = generation;
  for (const line of lines) {
    const answer = await commands.send(line);
    if (generation !== started || !isOn) return false;
    if (answer === 'OK') continue;
    warn(`${failure} ${line}: ${answer}`);
    fail(`${line}: ${answer}`);
    return false;
  }
  return true;
}

async function setUp(): Promise<void> {
  generation += 1;
  const gci = gciForMode(state.get().mode, learnedCode);
  update({ status: 'starting', error: null, gci: null, retrying: false });
  const lines = ['ATZ', 'ATE0', `AT+GCI=${gci}`, 'AT+VCID=2', 'ATS0=0'];
  if (await sendAll(lines, 'Initialisierung fehlgeschlagen:'))
    update({ status: 'ready', gci, learned: state.get().mode === 'auto' && learnedCode === gci });
}

async function switchTo(gci: string): Promise<void> {
  if (await sendAll([`AT+GCI=${gci}`, 'AT+VCID=2'], 'Verfahrenswechsel fehlgeschlagen:'))
    update({ gci, retrying: true });
}

async function connect(): Promise<void> {
  const module = usbModem.get();
  if (!module) return fail('native_missing');
  update({ status: 'searching', error: null });
  let answer: Awaited<ReturnType<typeof module.open>>;
  try {
    answer = await module.open();
  } catch (error) {
    warn('Öffnen fehlgeschlagen:', error);
    if (isOn) fail(messageOf(error));
    return undefined;
  }
  // It was switched off while the modem opened: nobody would ever close it.
  if (!isOn) return closeModem();
  if (answer.state === 'open') return setUp();
  if (answer.state === 'permission_requested') return update({ status: 'permission' });
  if (answer.state === 'not_found') return update({ status: 'searching' });
  return fail(answer.detail || 'open_failed');
}

function closeModem(): void {
  try {
    usbModem.get()?.close();
  } catch (error) {
    warn('Schliessen:', error);
  }
}

/** The way of sending that runs now is the line's. */
function learn(): void {
  const { gci } = state.get();
  if (!gci) return;
  learnedCode = gci;
  store(USBMODEM_GCI_KEY, gci, 'Verfahren nicht gespeichert:');
  update({ learned: true, retrying: false });
}

function endCall(): void {
  const ended = call;
  call = null;
  const { status, gci } = state.get();
  if (!ended || !isOn || status !== 'ready' || !gci) return;
  const decision = decideAfterCall(state.get(), ended);
  if (decision.learn) learn();
  if (decision.switchTo) void switchTo(decision.switchTo);
}

function dropCall(): void {
  stopCallTimer();
  call = null;
}

/** The call that rings now. It is over when nothing more has been heard of it for a while. */
function currentCall() {
  call ??= { rings: 0, cid: false };
  stopCallTimer();
  stopCallTimer = after(timings.callEndMs, endCall);
  return call;
}

function handleCallerId({ number }: CallerIdResult): void {
  currentCall().cid = true;
  const { mode, learned } = state.get();
  if (mode === 'auto' && !learned) learn();
  if (!number || !isNewCall(number)) return;
  resolveAndShowCaller(number, { log: true }).then(
    (isAnswered) => {
      if (!isAnswered) warn('Anrufer-Auflösung am Server fehlgeschlagen');
    },
    (error) => warn('Anrufer-Auflösung fehlgeschlagen:', error),
  );
}

function handleLine({ line }: UsbModemEvents['UsbModemLine']): void {
  if (!isOn || typeof line !== 'string') return;
  const read = classifyModemLine(line);
  if (read.kind === 'ok') commands.settle('OK');
  if (read.kind === 'error') commands.settle('ERROR');
  if (read.kind === 'ring') currentCall().rings += 1;
  if (read.kind === 'cid') handleCallerId(read.cid);
}

const isRunning = () => ['ready', 'starting'].includes(state.get().status);

const stateHandlers: Record<string, (detail?: string | null) => void> = {
  open: () => void setUp(),
  open_failed: (detail) => fail(detail || 'open_failed'),
  permission_denied: () => fail('permission_denied'),
  detached: () => {
    generation += 1;
    commands.settle('ERROR');
    dropCall();
    update({ status: 'searching', gci: null });
  },
  attached: () => {
    if (isRunning()) return;
    stopAttachTimer();
    stopAttachTimer = after(timings.attachDelayMs, () => {
      if (isOn && !isRunning()) void connect();
    });
  },
};

function handleState(event: UsbModemEvents['UsbModemState'] | null): void {
  const { state: name = '', detail } = event ?? {};
  if (isOn && Object.hasOwn(stateHandlers, name)) stateHandlers[name]?.(detail);
}

function followEvents(): void {
  const module = usbModem.get();
  if (!module || stopEvents) return;
  const stops = [module.addListener('UsbModemLine', handleLine), module.addListener('UsbModemState', handleState)];
  stopEvents = () => {
    for (const stop of stops) stop();
  };
}

export function startUsbModemMonitor(): void {
  isOn = true;
  store(USBMODEM_ENABLED_KEY, '1', 'Schalter nicht gespeichert:');
  followEvents();
  void connect();
}

export function stopUsbModemMonitor(): void {
  isOn = false;
  generation += 1;
  commands.settle('ERROR');
  dropCall();
  stopAttachTimer();
  stopEvents?.();
  stopEvents = undefined;
  closeModem();
  store(USBMODEM_ENABLED_KEY, '0', 'Schalter nicht gespeichert:');
  update({ status: 'off', gci: null, retrying: false, error: null });
}

/** Choosing "auto" makes it find out anew. */
export function setUsbModemMode(mode: ModemMode): void {
  store(USBMODEM_MODE_KEY, mode, 'Verfahren nicht gespeichert:');
  if (mode === 'auto') {
    learnedCode = null;
    storage.remove(USBMODEM_GCI_KEY).catch((error) => warn('Gelerntes Verfahren nicht gelöscht:', error));
  }
  update({ mode, learned: false, retrying: false });
  if (!isOn) return;
  const { status } = state.get();
  if (status === 'ready') void setUp();
  if (status === 'error') void connect();
}

const isMode = (value: string | null): value is ModemMode => ['auto', 'bell', 'etsi'].includes(value ?? '');

/** Follows the modem's calls, where that is switched on. */
export async function startUsbModemMonitorFromStorage(): Promise<void> {
  try {
    const keys = [USBMODEM_ENABLED_KEY, USBMODEM_MODE_KEY, USBMODEM_GCI_KEY];
    const [enabled, mode = null, code = null] = await Promise.all(keys.map((key) => storage.get(key)));
    learnedCode = code;
    update({ mode: isMode(mode) ? mode : state.get().mode });
    if (enabled === '1') startUsbModemMonitor();
  } catch (error) {
    warn('Einstellungen nicht lesbar — Monitor bleibt aus:', error);
  }
}
