import { afterEach, beforeEach, expect, vi } from 'vitest';
import { signIn, until } from '../../../fixtures/checkout.ts';
import { type HeldTimer, holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { soundModule } from '../../platform/modules/sound.ts';
import {
  type VoiceKitModule,
  type VoiceSessionStart,
  type VoiceState,
  voiceKit,
} from '../../platform/modules/voiceKit.ts';
import { useOfflineStore } from '../../service/offlineStore.ts';
import { acquireTerminalLock } from '../../terminals/terminalLock.ts';
import { createSupportCall, phaseOf, type SupportCall } from './supportCall.ts';

/** A voice kit whose other end the test plays. */
function createKit() {
  const listeners = new Set<() => void>();
  const kit = {
    state: { status: 'disconnected', isSpeaking: false, isMuted: false } as VoiceState,
    sessions: [] as VoiceSessionStart[],
    told: [] as string[],
    volume: 0,
    ended: 0,
    change: (news: Partial<VoiceState>) => {
      kit.state = { ...kit.state, ...news };
      for (const listener of listeners) listener();
    },
    connect: () => {
      kit.change({ status: 'connected' });
      kit.sessions.at(-1)?.onConnect();
    },
  };
  const module: VoiceKitModule = {
    getState: () => kit.state,
    subscribe: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    startSession: (start) => {
      kit.sessions.push(start);
      kit.change({ status: 'connecting' });
    },
    endSession: () => {
      kit.ended += 1;
      kit.change({ status: 'disconnected' });
    },
    setMuted: (isMuted) => kit.change({ isMuted }),
    sendContextualUpdate: (text) => {
      if (kit.state.status !== 'connected') throw new Error('no session');
      kit.told.push(text);
    },
    getInputVolume: () => kit.volume,
  };
  return { kit, module };
}

let kit: ReturnType<typeof createKit>['kit'];
let module: VoiceKitModule;
let call: SupportCall;
let close: () => void;
let timers: Set<HeldTimer>;
let time = 0;
const stopTrack = vi.fn();
const getUserMedia = vi.fn();

beforeEach(() => {
  ({ kit, module } = createKit());
  voiceKit.register(module);
  soundModule.register(undefined);
  useOfflineStore.setState({ isOnline: true });
  stopTrack.mockClear();
  getUserMedia.mockReset().mockResolvedValue({ getTracks: () => [{ stop: stopTrack }] });
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  vi.stubGlobal('RTCPeerConnection', class {});
  call = createSupportCall(module);
  call.showScreen('POS');
  close = call.open();
});
afterEach(() => {
  close();
  setClock();
  vi.unstubAllGlobals();
});

const state = () => call.store.getState();
const phase = () => phaseOf(state());
/** Runs the clock of the call on to a moment. */
const letPass = (ms: number) => {
  time += ms;
  for (const timer of [...timers]) timer.run();
};

test('the assistant learns who calls and where they are, until the call ends', async ({ service: { shop } }) => {
  await signIn(shop);
  void call.startCall();
  void call.startCall();
  expect(phase()).toBe('preparing');
  await until(() => expect(phase()).toBe('connecting'));
  expect([kit.sessions.length, kit.sessions[0]?.userId, stopTrack.mock.calls.length]).toEqual([1, 'sonnegg', 1]);
  call.showScreen('Tables');
  timers = holdTimers(() => time);
  kit.connect();
  await until(() => expect(kit.told).toHaveLength(1));
  expect(kit.told[0]).toContain('Anrufer: Aylin Demir');
  expect(kit.told[0]).toContain('«Kasse»');

  for (const screen of ['Tables', 'KDS', 'Start', 'KDS']) call.showScreen(screen);
  expect(kit.told.slice(1).map((text) => /«.*»/.exec(text)?.[0])).toEqual(['«Küche»', '«Küche»']);

  letPass(12_000);
  expect(state()).toMatchObject({ connectedMs: 12_000, noSoundHint: true });
  call.toggleMute();
  letPass(1000);
  expect(state()).toMatchObject({ isMuted: true, noSoundHint: false });
  call.toggleMute();
  kit.volume = Number.NaN;
  letPass(1000);
  kit.volume = 0;
  letPass(1000);
  expect(state()).toMatchObject({ connectedMs: 15_000, noSoundHint: false });

  letPass(885_000);
  await until(() => expect(phase()).toBe('ended'));
  expect(state()).toMatchObject({ connectedMs: 900_000, endedByMaxDuration: true });
  expect([kit.ended, timers.size]).toEqual([1, 0]);
});

test('nothing of a start that was ended comes back', async ({ service: { shop } }) => {
  await signIn(shop);
  let allow = (_stream: unknown) => {};
  getUserMedia.mockReturnValueOnce(
    new Promise((resolve) => {
      allow = resolve;
    }),
  );
  void call.startCall();
  await until(() => expect(getUserMedia).toHaveBeenCalled());
  call.hangUpByUser();
  expect(phase()).toBe('idle');
  // The next one is on its way when somebody allows the first.
  void call.startCall();
  allow({ getTracks: () => [{ stop: stopTrack }] });
  await until(() => expect(phase()).toBe('connecting'));
  expect([kit.sessions.length, stopTrack.mock.calls.length]).toEqual([1, 2]);

  call.hangUpByUser();
  await until(() => expect(phase()).toBe('ended'));
  const before = kit.ended;
  kit.connect(); // the kit was past the point where it could stop
  expect(kit.ended).toBe(before + 1);
  await until(() => expect(phase()).toBe('ended'));

  void call.startCall();
  await until(() => expect(phase()).toBe('connecting'));
  close();
  const afterClosing = kit.ended;
  kit.connect();
  expect([kit.ended, kit.told]).toEqual([afterClosing + 1, []]);
});

test('a call that does not end with its card hears nothing more', async ({ service: { shop } }) => {
  await signIn(shop);
  await call.startCall();
  kit.connect();
  vi.spyOn(module, 'endSession').mockRejectedValue(new Error('no connection'));
  close();
  await until(() => expect(kit.state).toMatchObject({ status: 'connected', isMuted: true }));
});

test('a payment that begins meanwhile goes first', async ({ service: { shop } }) => {
  await signIn(shop);
  shop.failures = [{ kind: 'slow', path: '/owner/support', ms: 100 }];
  void call.startCall();
  await until(() => expect(shop.requests.at(-1)?.url).toContain('voice-session'));
  const release = acquireTerminalLock('nexi');
  await until(() => expect(state().errorKey).toBe('tuvo_call_err_payment'));
  release();
  expect([kit.sessions, phase(), state().isPreparing]).toEqual([[], 'error', false]);
  void call.startCall();
  await until(() => expect(phase()).toBe('connecting'));
  kit.sessions[0]?.onError(new Error('ice failed'));
  await until(() => expect(state()).toMatchObject({ errorKey: 'tuvo_call_err_generic', status: 'disconnected' }));
});

test.for([
  ['tuvo_call_err_rate_limited', { kind: 'refuse', status: 429 }],
  ['tuvo_call_err_not_available', { kind: 'refuse', status: 404 }],
  ['tuvo_call_err_generic', { kind: 'refuse', status: 500 }],
  ['tuvo_call_err_network', { kind: 'unreachable' }],
] as const)('%s: the service answers with %j', async ([errorKey, failure], { service: { shop } }) => {
  await signIn(shop);
  shop.failures = [{ ...failure, path: '/owner/support' }];
  await call.startCall();
  expect(state()).toMatchObject({ errorKey, isPreparing: false });
});

test('an answer without a token lets nobody in', async ({ service: { shop } }) => {
  await signIn(shop);
  shop.id = () => '';
  await call.startCall();
  expect([state().errorKey, kit.sessions]).toEqual(['tuvo_call_err_generic', []]);
});

test.for([
  ['tuvo_call_err_mic', 'NotAllowedError', true],
  ['tuvo_call_err_no_mic', 'NotFoundError', false],
] as const)('%s after a %s', async ([errorKey, name, settingsLinkShown]) => {
  getUserMedia.mockRejectedValue(Object.assign(new Error(), { name }));
  await call.startCall();
  expect(state()).toMatchObject({ errorKey, settingsLinkShown, isPreparing: false });
});

test.for<[string, () => unknown, string | null]>([
  ['cannot tell whether it has a microphone lets the call try', () => 'perhaps', null],
  ['fails to tell lets it try too', () => Promise.reject(new Error()), null],
  ['has none refuses it', async () => false, 'tuvo_call_err_no_mic'],
])('a device that %s', async ([, hasMicrophone, errorKey], { service: { shop } }) => {
  await signIn(shop);
  soundModule.register({ playAlert() {}, playRingtone() {}, stopSound() {}, hasMicrophone });
  await call.startCall();
  expect(state().errorKey).toBe(errorKey);
});
