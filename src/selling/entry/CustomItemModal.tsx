import { ComingSoon } from '../../ui/ComingSoon.tsx';

/** Adds something that the catalogue does not have. Not built yet. */
export const CustomItemModal = ({ onClose }: { onClose: () => void }) => (
  <ComingSoon visible titleKey="custom_item_title" onClose={onClose} />
);
