import { messageOf } from '../../platform/errorMessage.ts';
import { type VoiceKitModule, voiceKit } from '../../platform/modules/voiceKit.ts';

const OPERATIONS = [
  'getState',
  'subscribe',
  'startSession',
  'endSession',
  'setMuted',
  'sendContextualUpdate',
  'getInputVolume',
] as const satisfies (keyof VoiceKitModule)[];

/** Whether there is a voice kit, and the browser engine's WebRTC that it needs. */
export function tuvoNativeReady(): boolean {
  try {
    return !!voiceKit.get() && typeof RTCPeerConnection === 'function';
  } catch {
    return false;
  }
}

function completeKit(): VoiceKitModule {
  const kit = voiceKit.get();
  const missing = OPERATIONS.filter((operation) => typeof kit?.[operation] !== 'function');
  if (!kit || missing.length) throw new Error(`without ${missing.join(', ')}`);
  return kit;
}

let loaded: VoiceKitModule | null | undefined;

/** The voice kit, or null where there is none that works. It is looked for once, until the register starts again. */
export function loadTuvoSdk(): VoiceKitModule | null {
  if (loaded !== undefined) return loaded;
  loaded = null;
  if (!tuvoNativeReady()) {
    console.warn('[tuvo] Nativ-Module für den Anruf fehlen — Anruf nicht verfügbar');
    return loaded;
  }
  try {
    loaded = completeKit();
  } catch (error) {
    console.error('[tuvo] Anruf-Paket nicht ladbar:', messageOf(error));
  }
  return loaded;
}
