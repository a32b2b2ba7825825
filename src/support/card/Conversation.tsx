/*
 * Creates one support call per card and hands it down through a context.
 */
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { VoiceKitModule } from '../../platform/modules/voiceKit.ts';
import { type CallState, createSupportCall, type SupportCall } from '../voice/supportCall.ts';

const Conversation = createContext<SupportCall | null>(null);

interface Props {
  kit: VoiceKitModule;
  children: ReactNode;
}

/** The conversation that the card is drawn in. It ends with the card. */
export function ConversationProvider({ kit, children }: Props) {
  // The function form creates the call only at the first render; a kit passed later is ignored.
  const [call] = useState(() => createSupportCall(kit));
  useEffect(() => call.open(), [call]);
  return <Conversation value={call}>{children}</Conversation>;
}

export function useConversation(): SupportCall & CallState {
  const call = useContext(Conversation);
  if (!call) throw new Error('outside of a conversation');
  // Joins the actions with the current state, and redraws the caller at each change of the store.
  return { ...call, ...useStore(call.store) };
}
