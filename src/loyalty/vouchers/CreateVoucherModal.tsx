import { ComingSoon } from '../../ui/dialogs/ComingSoon.tsx';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Sells a gift card. Not built yet. */
export const CreateVoucherModal = (props: Props) => <ComingSoon {...props} titleKey="create_voucher" />;
