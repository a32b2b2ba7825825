import { ComingSoon } from '../../ui/dialogs/ComingSoon.tsx';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Gives open tables to a colleague. Not built yet. */
export const TableHandoverModal = (props: Props) => <ComingSoon {...props} titleKey="handover_title" />;
