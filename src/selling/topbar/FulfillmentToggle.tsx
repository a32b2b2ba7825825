import { Bike, ShoppingBag, Utensils } from 'lucide-react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import style from './PosTopBar.module.css';
import { StackButton } from './StackButton.tsx';

const FULFILLMENTS = [
  { type: 'DINE_IN', icon: Utensils, labelKey: 'dine_in' },
  { type: 'PICKUP', icon: ShoppingBag, labelKey: 'pickup' },
  { type: 'DELIVERY', icon: Bike, labelKey: 'delivery' },
] as const;

/** Whether the guest eats here, takes it along or has it brought. */
export function FulfillmentToggle() {
  const t = useLanguageStore((state) => state.t);
  const { offersDelivery } = useBusinessMode();
  const fulfillmentType = useCartStore((cart) => cart.fulfillmentType);
  const setFulfillmentType = useCartStore((cart) => cart.setFulfillmentType);
  return (
    <fieldset className={style.fulfillment}>
      {FULFILLMENTS.filter(({ type }) => type !== 'DELIVERY' || offersDelivery).map(({ type, icon, labelKey }) => (
        <StackButton
          key={type}
          icon={icon}
          label={t(labelKey)}
          on={type === fulfillmentType}
          onPress={() => setFulfillmentType(type)}
        />
      ))}
    </fieldset>
  );
}
