/*
 * Loads the voice kit and draws the conversation, or a message when there is no kit.
 */
import { useState } from 'react';
import { loadTuvoSdk } from '../voice/tuvoSdk.ts';
import { CallInner } from './CallInner.tsx';
import { ConversationProvider } from './Conversation.tsx';
import { UnavailableCard } from './UnavailableCard.tsx';

interface Props {
  onClose: () => void;
  /** The name of the active screen, for whoever takes the call. */
  screen: string;
}

export function SupportCallCard({ onClose, screen }: Props) {
  // Passed uncalled, so React loads the kit once per card; a missing kit is tried again only with
  // the next card.
  const [kit] = useState(loadTuvoSdk);
  if (!kit) return <UnavailableCard textKey="tuvo_call_err_not_available" onClose={onClose} />;
  return (
    <ConversationProvider kit={kit}>
      <CallInner onClose={onClose} screen={screen} />
    </ConversationProvider>
  );
}
