import type { MenuProduct, ProductVariant } from '../../cart/catalogue.ts';
import { ComingSoon } from '../../ui/ComingSoon.tsx';

interface Props {
  product: MenuProduct;
  variant?: ProductVariant | undefined;
  onConfirm: (quantity: number) => void;
  onClose: () => void;
}

/** Asks how much of a product is sold by weight, length or volume. Not built yet. */
export const MeasuredQtyModal = ({ onClose }: Props) => (
  <ComingSoon visible titleKey="measured_qty_title" onClose={onClose} />
);
