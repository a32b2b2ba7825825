import { create } from 'zustand';
import type { CartLine } from '../cart/lines/cartLine.ts';
import type { MenuProduct, ProductVariant } from '../shop/products/catalogue.ts';
import { isResting } from './isResting.ts';

/** A product on its way into the cart, with the variant that its scanned code named. */
interface EntryTarget {
  product: MenuProduct;
  variant?: ProductVariant | undefined;
}

interface OptionsTarget extends EntryTarget {
  /** The line of the cart as it was when its editing began; absent for a new one. */
  edited?: CartLine;
  /** What was noted with an open price. */
  note?: string | undefined;
}

/** The dialogs that need nothing but the cart. */
export type CartDialog = 'tip' | 'voucher' | 'createVoucher' | 'punchCardSale' | 'punchCardRedeem' | 'customItem';

interface SellingDialogs {
  optionsTarget: OptionsTarget | null;
  openPriceTarget: EntryTarget | null;
  measuredTarget: EntryTarget | null;
  infoProduct: MenuProduct | null;
  cartDialog: CartDialog | null;
}

interface SellingState extends SellingDialogs {
  /** Tells one opening of the screen from the next; null while the screen is closed. */
  opening: symbol | null;
  /** From the tap on the pay button until the payment dialog has closed. */
  checkout: 'idle' | 'paying';
  /** Categories in a column beside the products, or as large squares that open. */
  viewMode: 'grid' | 'squares';
  /** The register locks after so many seconds without a touch; 0 is never. */
  inactivityLockSec: number;
}

const closed: Omit<SellingState, 'viewMode'> = {
  opening: null,
  checkout: 'idle',
  inactivityLockSec: 0,
  optionsTarget: null,
  openPriceTarget: null,
  measuredTarget: null,
  infoProduct: null,
  cartDialog: null,
};

/** What the selling screen holds while it is shown. All of it ends with the screen, but for the look it opens with. */
export const useSellingStore = create<SellingState>(() => ({ ...closed, viewMode: 'grid' }));

/** The answer closes the screen again. */
export function openSelling(): () => void {
  useSellingStore.setState({ ...closed, opening: Symbol('selling') });
  return () => useSellingStore.setState(closed);
}

/** Whether somebody is entering a product: its options, price or quantity, or one that the catalogue does not have. */
export function isEntering(): boolean {
  const { optionsTarget, openPriceTarget, measuredTarget, cartDialog } = useSellingStore.getState();
  return !!(optionsTarget || openPriceTarget || measuredTarget) || cartDialog === 'customItem';
}

/** Opens dialogs, unless the screen is gone or nobody may sell meanwhile. */
export function openDialogs(dialogs: Partial<SellingDialogs>): void {
  if (useSellingStore.getState().opening && !isResting()) useSellingStore.setState(dialogs);
}

/** Opens a dialog for a product. One that is scanned over the dialog of another waits: in its place it would lose that one. */
export function openEntry(
  target: Pick<Partial<SellingDialogs>, 'optionsTarget' | 'openPriceTarget' | 'measuredTarget'>,
): void {
  if (!isEntering()) {
    openDialogs(target);
    return;
  }
  const stop = useSellingStore.subscribe(() => {
    if (isEntering()) return;
    stop();
    openDialogs(target);
  });
}
