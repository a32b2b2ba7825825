import { createStore } from 'zustand';
import { onCustomerCardUpdated, onSocketConnected } from '../../service/realtime.ts';

export interface CardListState<Item> {
  list: readonly Item[];
  /** Whether the list was ever there. What fails later leaves it as it is. */
  known: 'not yet' | 'failed' | 'yes';
  /** A request runs: the next one begins after it. */
  busy: boolean;
  /** The number of the card that is being given to a guest. */
  issuing: string | null;
}

export type CardList<Item> = ReturnType<typeof createCardList<Item>>;

/** One section of the cards screen: a list that follows the service, and one request at a time. */
export function createCardList<Item>(fetchList: () => Promise<Item[]>) {
  const store = createStore<CardListState<Item>>(() => ({ list: [], known: 'not yet', busy: false, issuing: null }));
  let isOpen = false;
  /** The answer to an earlier load comes too late. */
  let newest = 0;

  async function load(): Promise<void> {
    const turn = ++newest;
    const list = await fetchList().catch(() => null);
    if (turn !== newest) return;
    if (list) store.setState({ list, known: 'yes' });
    else if (store.getState().known !== 'yes') store.setState({ known: 'failed' });
  }

  return {
    store,
    isOpen: () => isOpen,
    load,
    /** Begins the visit; answers with what ends it. */
    open: (): (() => void) => {
      isOpen = true;
      void load();
      const stops = [onCustomerCardUpdated(() => void load()), onSocketConnected(() => void load())];
      return () => {
        isOpen = false;
        for (const stop of stops) stop();
      };
    },
    /** Carries something out unless something else still runs. What fails is told by `tell`. */
    alone: async (work: () => Promise<void>, tell: (error: unknown) => void): Promise<void> => {
      if (store.getState().busy) return;
      store.setState({ busy: true });
      await work().catch((error) => {
        if (isOpen) tell(error);
      });
      store.setState({ busy: false });
    },
  };
}
