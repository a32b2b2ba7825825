import { ComingSoon } from '../../ui/dialogs/ComingSoon.tsx';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Stamps a punch card. Not built yet. */
export const PunchCardRedeemModal = (props: Props) => <ComingSoon {...props} titleKey="punch_card_redeem" />;
