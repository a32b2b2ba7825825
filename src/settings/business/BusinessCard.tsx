/*
 * Shows the switches for being online, for the order channels and, where food is served, for
 * courses and pagers. The state lives in the settings store, and each switch only calls a handler
 * there. The store tracks the parts online, channels and courses: a part that is unread or whose
 * last change is unclear is held, and its switches cannot be used. One retry button serves all
 * unread parts.
 */
import clsx from 'clsx';
import { BellRing, Bike, Calendar, Layers, type LucideIcon, ShoppingBag, Store, Truck, Utensils } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Card } from '../../ui/Card.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { ReadAgain } from '../ReadAgain.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './BusinessCard.module.css';
import { type FulfillmentSettings, isBusinessHeld } from './businessSettings.ts';

interface Channel {
  /**
   * Used as React key, to look up the value and as the field that is changed, so it must be a name
   * the service knows too.
   */
  field: keyof FulfillmentSettings;
  labelKey: string;
  Icon: LucideIcon;
  /** Shown only where guests eat, or only where they do not. */
  only?: 'food' | 'goods';
}

/**
 * The order here is the order on screen. Reservations stand among the channels but do not count as
 * one when the store insists that at least one way to order stays on.
 */
const channels: Channel[] = [
  { field: 'allowDineIn', labelKey: 'dine_in', Icon: Utensils, only: 'food' },
  { field: 'allowPickup', labelKey: 'pickup', Icon: ShoppingBag },
  { field: 'allowDelivery', labelKey: 'delivery', Icon: Bike },
  { field: 'allowShipping', labelKey: 'business_shipping', Icon: Truck, only: 'goods' },
  { field: 'reservationEnabled', labelKey: 'business_reservations', Icon: Calendar },
];

/** What the owner changes during service, for the whole location. */
export function BusinessCard() {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  // True until the first reading has ended, whether or not it succeeded, so the store's starting
  // values are not shown as if they were known.
  const businessLoading = useSettings((state) => state.businessLoading);
  return (
    <Card title={t('business_settings')} icon={Store}>
      {businessLoading ? (
        <div className={style.loading}>
          <Spinner large />
        </div>
      ) : (
        <>
          <OnlineSwitch />
          <ChannelSwitches isFood={isFood} />
          {isFood && <ServiceSwitches />}
        </>
      )}
    </Card>
  );
}

function OnlineSwitch() {
  const t = useLanguageStore((state) => state.t);
  const isOnline = useSettings((state) => state.businessOnline);
  const isHeld = useSettings(isBusinessHeld('online'));
  // Holds all unread parts, not just this one: the switch hides when online is unread, while the
  // retry button appears for any of them.
  const unread = useSettings((state) => state.unreadBusiness);
  const handleToggleOnline = useSettings((state) => state.handleToggleOnline);
  // After the first reading this asks only for the parts that are still unread, so a retry leaves
  // the others alone.
  const fetchBusinessSettings = useSettings((state) => state.fetchBusinessSettings);
  return (
    <>
      {!unread.includes('online') && (
        <div className={clsx(style.live, !isOnline && style.off)}>
          <Switch
            label={t('business_online')}
            checked={isOnline}
            disabled={isHeld}
            onChange={() => void handleToggleOnline()}
          />
          <p>{t(isOnline ? 'business_online_hint' : 'business_offline_hint')}</p>
        </div>
      )}
      {unread.length > 0 && <ReadAgain read={fetchBusinessSettings} />}
    </>
  );
}

function ChannelSwitches({ isFood }: { isFood: boolean }) {
  const t = useLanguageStore((state) => state.t);
  const fulfillment = useSettings((state) => state.fulfillment);
  const isHeld = useSettings(isBusinessHeld('channels'));
  // Without this, the starting values would look like facts, such as pickup being on. Unread
  // channels show as off; unclear ones keep their last value and are merely held.
  const isRead = useSettings(({ unreadBusiness }) => !unreadBusiness.includes('channels'));
  const handleToggleFulfillment = useSettings((state) => state.handleToggleFulfillment);
  // A channel without only is shown everywhere. For 'goods' the comparison gives false, so it
  // matches where isFood is false and is left out where it is true.
  return (
    <div className={style.switches}>
      {channels
        .filter(({ only }) => !only || (only === 'food') === isFood)
        .map(({ field, labelKey, Icon }) => (
          <Switch
            key={field}
            icon={Icon}
            label={t(labelKey)}
            checked={isRead && fulfillment[field]}
            disabled={isHeld}
            onChange={(on) => void handleToggleFulfillment(field, on)}
          />
        ))}
    </div>
  );
}

function ServiceSwitches() {
  const t = useLanguageStore((state) => state.t);
  const coursesOn = useSettings((state) => state.coursesOn);
  const isHeld = useSettings(isBusinessHeld('courses'));
  // Takes no value: the store flips the coursesOn it holds at the time of the call.
  const handleToggleCourses = useSettings((state) => state.handleToggleCourses);
  const pagerEnabled = useSettings((state) => state.pagerEnabled);
  // The pager is a setting of the device and none of the parts the service is asked for, so it
  // goes another way and is not held.
  const changeDevice = useSettings((state) => state.changeDevice);
  return (
    <div className={style.service}>
      <Switch
        icon={Layers}
        label={t('courses_setting')}
        checked={coursesOn}
        disabled={isHeld}
        onChange={() => void handleToggleCourses()}
      />
      <Hint text={t('courses_setting_hint')} />
      <Switch
        icon={BellRing}
        label={t('settings_pager_toggle')}
        checked={pagerEnabled}
        onChange={(on) => changeDevice({ pagerEnabled: on })}
      />
      <Hint text={t('settings_pager_hint')} />
    </div>
  );
}
