import { createStore, type StoreApi } from 'zustand';

export interface Loaded<Item> {
  /** Null until something was loaded. */
  items: readonly Item[] | null;
  /** There is nothing to show, because it could not be loaded. */
  failed: boolean;
}

type Change<Item> = (items: readonly Item[]) => readonly Item[];

export interface LoadedList<Item> {
  store: StoreApi<Loaded<Item>>;
  /**
   * Only the answer to the latest load counts; false for any other. When that one fails, it leaves nothing, and fails as
   * its request does.
   */
  load: (ask: () => Promise<readonly Item[]>) => Promise<boolean>;
  /** The same, but when it fails, what was listed before stays. */
  renew: (ask: () => Promise<readonly Item[]>) => Promise<boolean>;
  /** Asks for the same once more, unless a load runs. When it fails, the list stays as it is. */
  repeat: (ask: () => Promise<readonly Item[]>) => Promise<void>;
  /** Changes the list here. An answer that was asked for before gets the same change. */
  change: (change: Change<Item>) => void;
}

/** A list of the service that is loaded again while people look at it and change it. */
export function createLoadedList<Item>(): LoadedList<Item> {
  const store = createStore<Loaded<Item>>(() => ({ items: null, failed: false }));
  const { getState, setState } = store;
  /** What was changed since the latest load began. */
  let changes: Change<Item>[] = [];
  let isLoading = false;

  async function load(ask: () => Promise<readonly Item[]>, held: readonly Item[] | null): Promise<boolean> {
    const since: Change<Item>[] = [];
    changes = since;
    isLoading = true;
    try {
      const answer = await ask();
      if (changes !== since) return false;
      isLoading = false;
      setState({ items: since.reduce((items, change) => change(items), answer), failed: false });
      return true;
    } catch (error) {
      if (changes !== since) return false;
      isLoading = false;
      if (!held) setState({ items: null, failed: true });
      throw error;
    }
  }

  return {
    store,
    load: (ask) => {
      setState({ failed: false });
      return load(ask, null);
    },
    renew: (ask) => {
      setState({ failed: false });
      const { items } = getState();
      return load(ask, items?.length ? items : null);
    },
    repeat: async (ask) => {
      if (!isLoading) await load(ask, getState().items);
    },
    change: (change) => {
      changes.push(change);
      const { items } = getState();
      if (items) setState({ items: change(items) });
    },
  };
}
