import { useLanguageStore } from '../i18n/languageStore.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';
import { Alert } from '../ui/dialogs/Alert.tsx';
import { stopAlertSound } from './alertSound.ts';

/** Tells of an order that waits, until somebody closes it. Orders cannot be accepted here yet. */
export function OrderOverlay() {
  const t = useLanguageStore((state) => state.t);
  const { pendingOverlay: order, dismissOverlay } = useOrdersStore();
  if (!order) return null;
  const close = () => {
    stopAlertSound();
    dismissOverlay(order.id);
  };
  return (
    <Alert
      key={order.id}
      title={t('new_order')}
      message={order.orderNumber ?? ''}
      buttons={[{ label: t('close') }]}
      dismissable={false}
      onAnswer={close}
    />
  );
}
