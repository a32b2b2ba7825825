import { createStore } from 'zustand';
import { messageOf } from '../../platform/errorMessage.ts';
import { uuid } from '../../platform/uuid.ts';
import { api } from '../../service/api.ts';
import { createLoadedList } from '../../service/loadedList.ts';
import { inWords, isSince, type OpenWish, once } from '../../service/openChoices.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { type ChatMessage, readMessages } from './chatRoom.ts';

interface Writing {
  typed: string;
  sending: boolean;
}

/** What a talk tells the list of chats. */
interface TalkEvents {
  onRead: () => void;
  onSent: (message: ChatMessage) => void;
}

export type ChatTalk = ReturnType<typeof createChatTalk>;

/** One chat while the screen is open: its messages, and the answer that is being written. */
export function createChatTalk(chatId: string, { onRead, onSent }: TalkEvents) {
  const path = `/owner/chats/${encodeURIComponent(chatId)}/messages`;
  const messages = createLoadedList<ChatMessage>();
  const writing = createStore<Writing>(() => ({ typed: '', sending: false }));
  const { getState, setState } = writing;
  /** Tells the text that is being written from the one before, which may have been the same. */
  let writingId = uuid();

  /** It may have come with a load already. */
  function noteSent(sent: ChatMessage): void {
    messages.change((list) => (list.some(({ id }) => id === sent.id) ? list : [...list, sent]));
    onSent(sent);
  }

  async function load(way: 'load' | 'repeat'): Promise<void> {
    // For the service they are read as soon as they are loaded, but nobody stands at a locked register.
    const { isLocked, isLocking } = useAuthStore.getState();
    if (isLocked || isLocking) return;
    try {
      await messages[way](async () => readMessages((await api.get(path)).data));
      onRead();
    } catch (error) {
      console.warn('Failed to fetch messages:', messageOf(error));
    }
  }

  return {
    messages: messages.store,
    writing,
    type: (typed: string) => {
      if (typed.trim() !== getState().typed.trim()) writingId = uuid();
      setState({ typed });
    },
    load: () => load('load'),
    loadAgain: () => load('repeat'),
    /** Pressed again after an open outcome, it is the same message; written anew, the same words are another one. */
    send: async (): Promise<void> => {
      const { typed, sending } = getState();
      const message = typed.trim();
      if (!message || sending) return;
      setState({ sending: true });
      try {
        const isSent = (each: ChatMessage, wish: OpenWish) =>
          each.senderType === 'owner' && each.message === message && isSince(each.createdAt, wish);
        const answer = await once<unknown>(`message ${writingId}`, message, {
          send: async (headers) => (await inWords(api.post(path, { message }, { headers }))).data,
          look: async (wish) => readMessages((await api.get(path)).data).find((each) => isSent(each, wish)),
        });
        if (getState().typed === typed) setState({ typed: '' });
        const [stored] = readMessages([answer]);
        if (stored) noteSent({ ...stored, senderType: 'owner' });
      } catch (error) {
        console.warn('Failed to send message:', messageOf(error));
      }
      setState({ sending: false });
    },
  };
}
