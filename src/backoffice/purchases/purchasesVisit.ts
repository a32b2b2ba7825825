import { createStore } from 'zustand';
import { CURRENCY } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { createLoadedList } from '../../service/loadedList.ts';
import { sanitizeScanInput } from '../../shop/products/scannedCodes.ts';
import { type Cancellation, createCancellation } from './cancellation.ts';
import { createPurchaseDraft, type PurchaseDraft } from './form/purchaseDraft.ts';
import { createMetalPriceForm, type MetalPriceForm } from './metalPriceForm.ts';
import { type MetalPrices, type Purchase, readMetalPrices, readPurchases } from './purchase.ts';

export type PurchaseFilter = '' | 'PAID' | 'CANCELLED';

interface PurchasesState {
  /** Null until they are known, and for whoever may not see them. */
  metalPrices: MetalPrices | null;
  /** The service knows no metal prices, or no purchases, yet. */
  knowsNoPrices: boolean;
  knowsNoPurchases: boolean;
  search: string;
  filter: PurchaseFilter;
  refreshing: boolean;
  /** What is open in a dialog. */
  shown: Purchase | null;
  cancellation: Cancellation | null;
  priceForm: MetalPriceForm | null;
  draft: PurchaseDraft | null;
}

export const currencyOf = ({ metalPrices }: Pick<PurchasesState, 'metalPrices'>): string =>
  metalPrices?.currency ?? CURRENCY;

export type PurchasesVisit = ReturnType<typeof createPurchasesVisit>;

/** The purchases of precious metal while their screen is open. */
export function createPurchasesVisit() {
  const list = createLoadedList<Purchase>();
  const store = createStore<PurchasesState>(() => ({
    metalPrices: null,
    knowsNoPrices: false,
    knowsNoPurchases: false,
    search: '',
    filter: '',
    refreshing: false,
    shown: null,
    cancellation: null,
    priceForm: null,
    draft: null,
  }));
  const { getState, setState } = store;
  let askedForPrices = 0;

  async function loadPrices(): Promise<void> {
    const mine = ++askedForPrices;
    try {
      const metalPrices = readMetalPrices((await api.get('/pos/metal-prices')).data);
      if (mine === askedForPrices) setState({ metalPrices, knowsNoPrices: false });
    } catch (error) {
      if (mine !== askedForPrices) return;
      if (statusOf(error) === 404) setState({ knowsNoPrices: true });
      else if (statusOf(error) === 403) setState({ metalPrices: null });
      else console.warn('[Ankauf] Kurse nicht geladen:', messageOf(error));
    }
  }

  async function fetchPurchases({ search, filter } = getState()): Promise<Purchase[]> {
    const wanted = sanitizeScanInput(search).trim(); // a scanner may type "A/0319"
    const query = [wanted && `search=${encodeURIComponent(wanted)}`, filter && `status=${filter}`].filter(Boolean);
    return readPurchases((await api.get(`/pos/purchases${query.length ? `?${query.join('&')}` : ''}`)).data);
  }

  /** What its dialog shows is renewed too: another register may have cancelled it. */
  async function loadPurchases(): Promise<void> {
    try {
      if (!(await list.renew(() => fetchPurchases()))) return;
      const { shown } = getState();
      const renewed = list.store.getState().items?.find(({ id }) => id === shown?.id);
      setState({ knowsNoPurchases: false, ...(renewed && { shown: renewed }) });
    } catch (error) {
      if (statusOf(error) === 404) setState({ knowsNoPurchases: true });
      else console.warn('[Ankauf] Ankäufe nicht geladen:', messageOf(error));
    }
  }

  /** As it is by now, whatever is listed: a list of those that were paid out tells nothing of what was cancelled since. */
  async function readNow({ id, purchaseNumber }: Purchase): Promise<Purchase | undefined> {
    const found = await fetchPurchases({ ...getState(), search: purchaseNumber, filter: '' });
    return found.find((one) => one.id === id);
  }

  /** Another register may have cancelled it. */
  async function renewShown(purchase: Purchase): Promise<void> {
    const renewed = await readNow(purchase).catch(() => undefined);
    if (renewed && getState().shown?.id === renewed.id) setState({ shown: renewed });
  }

  const load = async (): Promise<void> => void (await Promise.all([loadPrices(), loadPurchases()]));

  /** The dialog shows another one meanwhile? Then this is news for the list alone. */
  function noteCancelled(cancelled: Purchase): void {
    list.change((all) => all.map((one) => (one.id === cancelled.id ? cancelled : one)));
    const { shown, cancellation } = getState();
    if (shown?.id === cancelled.id) setState({ shown: cancelled });
    if (cancellation?.purchase.id === cancelled.id) setState({ cancellation: null });
  }

  /** Whatever is searched for: whoever has just bought something looks for it at the top. */
  const noteBooked = (booked: Purchase): void =>
    list.change((all) => [booked, ...all.filter(({ id }) => id !== booked.id)]);

  return {
    store,
    list: list.store,
    load,
    loadPurchases,
    refresh: async (): Promise<void> => {
      setState({ refreshing: true });
      await load();
      setState({ refreshing: false });
    },
    type: (search: string): void => {
      setState({ search });
      void loadPurchases();
    },
    chooseFilter: (filter: PurchaseFilter): void => {
      setState({ filter });
      void loadPurchases();
    },

    show: (shown: Purchase | null) => setState({ shown }),
    beginCancelling: (purchase: Purchase) =>
      setState({
        cancellation: createCancellation(purchase, {
          readNow,
          onCancelled: noteCancelled,
          onFailed: () => void Promise.all([loadPurchases(), renewShown(purchase)]),
        }),
      }),
    endCancelling: () => setState({ cancellation: null }),

    openPriceModal: () => {
      const priceForm = createMetalPriceForm({
        held: () => getState().metalPrices,
        reload: loadPrices,
        onSaved: () => getState().priceForm === priceForm && setState({ priceForm: null }),
      });
      setState({ priceForm });
    },
    closePriceModal: () => setState({ priceForm: null }),

    /** Each purchase begins with an empty form, and with the prices as they are by now: another register may have set them. */
    resetDraft: () => {
      void loadPrices();
      const draft = createPurchaseDraft({
        metalPrices: () => getState().metalPrices,
        onBooked: (purchase) => {
          if (getState().draft === draft) setState({ draft: null });
          noteBooked(purchase);
        },
        onFailed: () => void loadPurchases(),
      });
      setState({ draft });
    },
    closeDraft: () => {
      const { draft } = getState();
      setState({ draft: null });
      if (draft?.store.getState().isUnclear) void loadPurchases();
    },
  };
}
