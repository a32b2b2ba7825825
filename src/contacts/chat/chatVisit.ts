/*
 * Holds the state of the messages screen from opening to leaving: the list of rooms, the selected
 * chat and the chat whose actions show. Opening loads the list and starts a poll that repeats the
 * list and the selected talk. Talks report back what was read or sent, and the room in the list is
 * changed to match. Each list that arrives or changes is summed up into the unread count of the
 * orders store, until the function returned by open is called.
 */
import { createStore } from 'zustand';
import { every, now, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { api } from '../../service/api.ts';
import { createLoadedList } from '../../service/loadedList.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { type ChatRoom, readRooms } from './chatRoom.ts';
import { type ChatTalk, createChatTalk } from './chatTalk.ts';

const POLL_MS = 10_000;

export type ChatAction = 'mute' | 'block' | 'archive' | 'delete';

interface ChatState {
  /** The chat whose actions show. */
  openActions: string | null;
  /** As it was when it was tapped. */
  selected: { room: ChatRoom; talk: ChatTalk } | null;
}

export type ChatVisit = ReturnType<typeof createChatVisit>;

/** One visit of the messages screen. The next one begins anew. */
export function createChatVisit() {
  const rooms = createLoadedList<ChatRoom>();
  const store = createStore<ChatState>(() => ({ openActions: null, selected: null }));
  const { getState, setState } = store;
  // Talks are kept for the whole visit, so a chat that is selected again still has its
  // half-written text and the id of that text.
  const talks = new Map<string, ChatTalk>();
  let stopPoll: Stop = () => {};

  // Replaces the one room by a changed copy; an id that is no longer in the list changes nothing.
  const changeRoom = (id: string, change: Partial<ChatRoom>) =>
    rooms.change((list) => list.map((room) => (room.id === id ? { ...room, ...change } : room)));

  function talkOf(id: string): ChatTalk {
    const talk =
      talks.get(id) ??
      createChatTalk(id, {
        // Loading the messages makes them read for the service, so the list follows at once and
        // does not wait for the next poll.
        onRead: () => changeRoom(id, { unreadCount: 0 }),
        // The listed room then holds just the sent message; the whole conversation is in the talk.
        onSent: (message) =>
          changeRoom(id, {
            lastMessageAt: new Date(now()).toISOString(),
            messages: [message],
          }),
      });
    talks.set(id, talk);
    return talk;
  }

  async function load(way: 'load' | 'repeat'): Promise<void> {
    try {
      await rooms[way](async () => readRooms((await api.get('/owner/chats')).data));
    } catch (error) {
      console.warn('Failed to fetch chat rooms:', messageOf(error));
    }
  }

  // Begins a new interval and ends the one before; without that, two would run and only the later
  // could be stopped. Selecting a chat loads it directly, so the next round is due a full ten
  // seconds after.
  function poll(): void {
    stopPoll();
    stopPoll = every(POLL_MS, () => {
      void load('repeat');
      // The selection is read anew in each round, so the poll follows it without knowing the chat.
      void getState().selected?.talk.loadAgain();
    });
  }

  return {
    store,
    rooms: rooms.store,
    load: () => load('load'),
    select: (room: ChatRoom) => {
      const talk = talkOf(room.id);
      setState({ selected: { room, talk } });
      void talk.loadAgain();
      poll();
    },
    toggleActions: (id: string) => setState(({ openActions }) => ({ openActions: openActions === id ? null : id })),
    /** What fails shows at the next load of the list. */
    act: async (id: string, action: ChatAction): Promise<void> => {
      setState({ openActions: null });
      const isLeaving = action === 'archive' || action === 'delete';
      // Does nothing for 'mute' and 'block', which leave the chat in the list.
      const takeOut = () => isLeaving && rooms.change((list) => list.filter((room) => room.id !== id));
      takeOut();
      // A chat that leaves the list must not stay open, or the poll would go on loading its
      // messages.
      if (isLeaving && getState().selected?.room.id === id) {
        setState({ selected: null });
        poll();
      }
      const path = `/pos/chat/${encodeURIComponent(id)}`;
      try {
        await (action === 'delete' ? api.delete(path) : api.post(`${path}/${action}`, { value: true }));
        takeOut(); // also of a list that was asked for meanwhile
      } catch {}
    },
    /** Begins the visit; answers with what ends it. */
    open: (): Stop => {
      // Subscribed before the first load, so that its result is counted too.
      const stopCounting = rooms.store.subscribe(({ items }) => {
        // While there is no list, the last known count stands instead of dropping to 0.
        if (!items) return;
        const unread = items.reduce((total, { unreadCount }) => total + unreadCount, 0);
        useOrdersStore.getState().setUnreadChatCount(unread);
      });
      void load('load');
      poll();
      return () => {
        stopCounting();
        stopPoll();
      };
    },
  };
}
