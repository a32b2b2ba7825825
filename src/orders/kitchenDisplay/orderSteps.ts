import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { loadToRegister } from '../actions/loadToRegister.ts';
import { oneAtATime } from '../actions/oneAtATime.ts';
import type { KitchenVisit } from './kitchenVisit.ts';

const UNPAID = ['order_not_paid', 'at_store_payment_required'];

/** Moves an order to the next column, or off the display. One that has to be paid first can be taken to the checkout. */
export const handleStatusChange = (
  order: OrderRecord,
  status: string,
  visit: KitchenVisit,
  toCheckout: () => void,
): Promise<void> => {
  const { id, orderNumber } = order;
  return oneAtATime(id, async () => {
    try {
      // One that has grown may have been in preparation all along.
      if (order.status !== status) await useOrdersStore.getState().updateOrderStatus(id, status);
      visit.change({ id, status });
    } catch (error) {
      // Any other failure is in the log, and the card stays where it is.
      if (!UNPAID.includes(errorCodeOf(error) ?? '')) return;
      const { t } = useLanguageStore.getState();
      const load = () => void oneAtATime(id, () => loadToRegister(id, { isAwaited: visit.isOpen, toCheckout }));
      showAlert(t('kds_unpaid_title'), t('kds_unpaid_msg', { orderNo: orderNumber ?? '' }), [
        { label: t('cancel'), kind: 'cancel' },
        { label: t('kds_load_to_register'), onPress: load },
      ]);
    } finally {
      // Also where the service lets no order go back from ready.
      if (status === 'PREPARING') visit.start(order);
    }
  });
};
