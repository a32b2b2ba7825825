import { ComingSoon } from '../../ui/dialogs/ComingSoon.tsx';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Sells a punch card. Not built yet. */
export const CreatePunchCardModal = (props: Props) => <ComingSoon {...props} titleKey="punch_card_sell" />;
