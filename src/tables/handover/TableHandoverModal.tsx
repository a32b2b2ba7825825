import { ComingSoon } from '../../ui/dialogs/ComingSoon.tsx';

interface Props {
  visible: boolean;
  onClose: () => void;
  onChanged?: () => void;
  preselectOrderIds?: string[] | undefined;
}

/** Gives open tables to a colleague. Not built yet. */
export const TableHandoverModal = ({ visible, onClose }: Props) => (
  <ComingSoon visible={visible} onClose={onClose} titleKey="handover_title" />
);
