import { deviceModule } from './deviceModule.ts';

export interface VoiceState {
  status: 'disconnected' | 'connecting' | 'connected' | 'error';
  /** The assistant is speaking. */
  isSpeaking: boolean;
  /** The microphone is off. */
  isMuted: boolean;
}

export interface VoiceSessionStart {
  conversationToken: string;
  userId?: string | undefined;
  onConnect: () => void;
  onError: (error: unknown) => void;
}

/** A kit that talks to the service's voice assistant over WebRTC, one session at a time. */
export interface VoiceKitModule {
  getState(): VoiceState;
  /** Tells of each change of the state. The answer ends it. */
  subscribe(listener: () => void): () => void;
  /** Nobody waits for it: the state and the callbacks tell how far it is. */
  startSession(start: VoiceSessionStart): unknown;
  endSession(): unknown;
  setMuted(isMuted: boolean): unknown;
  /** Tells the assistant something beside what the caller says. Fails when no session runs. */
  sendContextualUpdate(text: string): unknown;
  /** How loud the microphone is, from 0 to 1. */
  getInputVolume(): number;
}

export const voiceKit = deviceModule<VoiceKitModule>('VoiceKitModule');
