import { createStore } from 'zustand';
import { measuredUnitPriceCents } from '../../cart/lines/linePrices.ts';
import { amountOf } from '../../money.ts';
import { after, type Stop } from '../../platform/clock.ts';
import { textOf, withIds, withPlainFields } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { findProductByScannedCode, normalizeScannedEan } from '../../shop/products/scannedCodes.ts';
import { readStockItems } from '../stock/stockItem.ts';

/** A piece from the showcase that can be kept back for a customer. */
export interface ShowcaseProduct {
  id: string;
  name: string;
  priceCents: number;
  /** How many there are; null when nobody counts them. */
  stock: number | null;
}

const SEARCH_AFTER_MS = 300;
const FEWEST_LETTERS = 2;

interface ProductHit {
  id: string;
  name?: unknown;
  posPriceCents?: unknown;
  basePriceCents?: unknown;
  stock?: unknown;
}

const readProduct = ({ id, name, posPriceCents, basePriceCents, stock }: ProductHit): ShowcaseProduct => ({
  id,
  name: textOf(name),
  priceCents: amountOf(posPriceCents) || amountOf(basePriceCents),
  stock: typeof stock === 'number' ? stock : null,
});

/** The code of a size finds its product, but the size has a price and a stock of its own. */
async function ofSize(hit: ShowcaseProduct, code: string): Promise<ShowcaseProduct> {
  const { product, variant } = findProductByScannedCode(useMenuStore.getState().categories, code) ?? {};
  if (!variant || product?.id !== hit.id) return hit;
  const stock = await api.get(`/pos/wms/stock?search=${encodeURIComponent(code)}`).catch(() => null);
  const item = readStockItems(stock?.data).find(({ variantId }) => variantId === variant.id);
  return {
    ...hit,
    name: `${hit.name} (${variant.name})`,
    priceCents: measuredUnitPriceCents(product, variant),
    stock: item ? item.quantity - item.reservedQuantity : null,
  };
}

async function findProducts(search: string): Promise<ShowcaseProduct[]> {
  const wanted = normalizeScannedEan(search);
  const { data } = await api.get(`/pos/products/search?q=${encodeURIComponent(wanted)}`);
  const hits = withIds<ProductHit>(data).map((hit) => readProduct(withPlainFields(hit)));
  return Promise.all(hits.map((hit) => ofSize(hit, wanted)));
}

/** At least one piece is kept back, whatever was typed. */
export const typedPieces = (text: string): number => Math.max(1, Number.parseInt(text, 10) || 1);

export type ReservedProduct = ReturnType<typeof createReservedProduct>;

/** Which piece is kept back, and how many of it. `onPriced` hears what they cost together. */
export function createReservedProduct(onPriced: (product: ShowcaseProduct, cents: number) => void) {
  const store = createStore<{
    search: string;
    hits: readonly ShowcaseProduct[];
    product: ShowcaseProduct | null;
    quantity: string;
  }>(() => ({ search: '', hits: [], product: null, quantity: '1' }));
  const { getState, setState } = store;
  let isOpen = false;
  let stopWaiting: Stop = () => {};

  const price = (): void => {
    const { product, quantity } = getState();
    if (product) onPriced(product, product.priceCents * typedPieces(quantity));
  };

  async function look(search: string): Promise<void> {
    const hits = await findProducts(search.trim()).catch(() => []);
    if (isOpen && getState().search === search) setState({ hits });
  }

  return {
    store,
    type: (search: string): void => {
      setState({ search });
      stopWaiting();
      if (search.trim().length < FEWEST_LETTERS) setState({ hits: [] });
      else stopWaiting = after(SEARCH_AFTER_MS, () => void look(search));
    },
    choose: (product: ShowcaseProduct): void => {
      stopWaiting();
      setState({ product, search: '', hits: [] });
      price();
    },
    typeQuantity: (quantity: string): void => {
      setState({ quantity });
      price();
    },
    remove: (): void => setState({ product: null }),
    /** The form is shown; the answer is called when it is no longer. */
    open: (): Stop => {
      isOpen = true;
      return () => {
        isOpen = false;
        stopWaiting();
      };
    },
    body: () => {
      const { product, quantity } = getState();
      return product ? { productId: product.id, reservedQty: typedPieces(quantity) } : {};
    },
  };
}
