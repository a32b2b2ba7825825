import type { MenuProduct } from '../../cart/catalogue.ts';
import { ComingSoon } from '../../ui/ComingSoon.tsx';

interface Props {
  product: MenuProduct;
  onConfirm: (amountCents: number, note?: string) => void;
  onClose: () => void;
}

/** Asks for the price of a product that has none. Not built yet. */
export const OpenPriceModal = ({ onClose }: Props) => (
  <ComingSoon visible titleKey="open_price_tile" onClose={onClose} />
);
