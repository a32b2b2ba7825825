import { ComingSoon } from '../ui/dialogs/ComingSoon.tsx';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Takes a voucher's code and applies it to the cart. Not built yet. */
export const VoucherModal = (props: Props) => <ComingSoon {...props} titleKey="voucher" />;
