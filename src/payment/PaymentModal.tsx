import { ComingSoon } from '../ui/ComingSoon.tsx';
import type { SaleSuccessInfo } from './saleSuccess.ts';

interface Props {
  visible: boolean;
  onClose: () => void;
  /** Once for each booked or parked sale. */
  onSuccess: (orderId: string, info: SaleSuccessInfo) => void;
}

/** The payment dialog. Nothing can be paid yet. */
export const PaymentModal = ({ visible, onClose }: Props) => (
  <ComingSoon visible={visible} titleKey="checkout" onClose={onClose} />
);
