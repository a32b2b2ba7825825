import type { CartLine } from '../../cart/cartLine.ts';
import type { MenuProduct, ProductVariant } from '../../cart/catalogue.ts';
import { ComingSoon } from '../../ui/ComingSoon.tsx';
import type { handleAddFromOptions } from './productSelection.ts';

interface Props {
  product: MenuProduct;
  /** The line that is edited; absent for a new one. */
  editItem?: CartLine | undefined;
  /** New line: the note and the variant to begin with. */
  initialNote?: string | undefined;
  initialVariant?: ProductVariant | undefined;
  /** Takes the composed line; the dialog closes by it. */
  onAdd: typeof handleAddFromOptions;
  /** Takes the course when nothing else was changed. */
  onCourseOnly: (course: number | undefined) => void;
  onClose: () => void;
}

/** Composes a line: variant, options, extras, note, discount. Not built yet. */
export const ProductOptionsModal = ({ onClose }: Props) => (
  <ComingSoon visible titleKey="product_options" onClose={onClose} />
);
