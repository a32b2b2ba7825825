import type { VoiceState } from '../../platform/modules/voiceKit.ts';

/** The longest call, counted from when it is connected. */
export const MAX_CALL_MS = 900_000;
/** After this long a caller who was not heard is told so. */
export const NO_SOUND_AFTER_MS = 12_000;
/** Louder than this, the caller was heard. */
export const SOUND_THRESHOLD = 0.0005;

export type CallPhase = 'error' | 'preparing' | 'connecting' | 'speaking' | 'listening' | 'ended' | 'idle';

export function callPhase(
  status: VoiceState['status'],
  isSpeaking: boolean,
  isPreparing: boolean,
  hasStarted: boolean,
  hasError: boolean,
): CallPhase {
  if (hasError || status === 'error') return 'error';
  if (isPreparing) return 'preparing';
  if (status === 'connecting') return 'connecting';
  if (status === 'connected') return isSpeaking ? 'speaking' : 'listening';
  return hasStarted ? 'ended' : 'idle';
}

export const isLivePhase = (phase: CallPhase): boolean =>
  ['preparing', 'connecting', 'listening', 'speaking'].includes(phase);

/** "2:14"; a long call has more than 59 minutes, not hours. */
export function callClock(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

interface Gate {
  online: boolean;
  cardPaymentActive: boolean;
  nativeReady: boolean;
  /** Undefined where the device cannot tell: then the call may try. */
  hasMicrophone: boolean | undefined;
}

/** The text that says why no call can start now; null when one can. */
export function startBlockedKey({ online, cardPaymentActive, nativeReady, hasMicrophone }: Gate): string | null {
  if (cardPaymentActive) return 'tuvo_call_err_payment';
  if (!nativeReady) return 'tuvo_call_err_not_available';
  if (hasMicrophone === false) return 'tuvo_call_err_no_mic';
  return online ? null : 'tuvo_call_err_network';
}

/** The text for a call that the service did not let in. */
export function voiceErrorKey(status: number | undefined, code: string | undefined, isAnswered: boolean): string {
  if (!isAnswered) return 'tuvo_call_err_network';
  if (status === 429 || code === 'rate_limited') return 'tuvo_call_err_rate_limited';
  if (status === 503 || status === 404 || code === 'voice_not_configured') return 'tuvo_call_err_not_available';
  return 'tuvo_call_err_generic';
}

interface AtRegister {
  userId: string | null;
  locked: boolean;
}

/** Nobody goes on with the call of somebody who has left. */
export const mustHangUp = (atOpening: AtRegister | null, now: AtRegister): boolean =>
  now.locked || (atOpening !== null && atOpening.userId !== now.userId);

interface Heard {
  connectedMs: number;
  heardSound: boolean;
  muted: boolean;
}

export const showNoSoundHint = ({ connectedMs, heardSound, muted }: Heard): boolean =>
  !heardSound && !muted && connectedMs >= NO_SOUND_AFTER_MS;
