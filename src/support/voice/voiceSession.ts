import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { ApiFailure } from '../../service/apiFailure.ts';
import type { VoiceCaller } from './callerContext.ts';

export interface VoiceSession {
  /** Lets one conversation begin. */
  conversationToken: string;
  caller: VoiceCaller;
}

const TIMEOUT_MS = 20_000;

export async function fetchVoiceSession(): Promise<VoiceSession> {
  const answer = await api.get('/owner/support/voice-session', { timeout: TIMEOUT_MS });
  const data = fieldsOf(answer.data);
  const conversationToken = filledText(data.conversationToken);
  if (conversationToken) return { conversationToken, caller: fieldsOf(data.caller) };
  const response = { ...answer, status: 502, data: { error: 'voice_unavailable' } };
  throw new ApiFailure('voice_token_missing', { response });
}
