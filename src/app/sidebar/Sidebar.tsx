/*
 * Draws the sidebar: a head that folds it, the entries that shownNavItems lets through, and keys
 * for support and for switching the user. Counts from the orders and reservations stores go
 * through navBadge to each NavEntry, and a press comes back through go to the parent, which owns
 * the active screen. Folding is kept by useCollapsed, outside this component. Switching the user
 * locks the register instead of signing anybody out.
 */
import clsx from 'clsx';
import { ChevronLeft, ChevronRight, Headset, type LucideIcon, UserCog } from 'lucide-react';
import { useEffect, useState } from 'react';
import logo from '../../assets/pos-logo.svg';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { isCancelledStatus } from '../../orders/cancellations/cancelRules.ts';
import { isActiveOrder } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useNavConfigStore } from '../../settings/sidebar/navConfigStore.ts';
import { isNavKeyAvailable } from '../../settings/sidebar/navRules.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { areFeaturesKnown, useFeaturesStore } from '../../shop/featuresStore.ts';
import { useSupportCallStore } from '../../support/supportCallStore.ts';
import { useReservationsStore } from '../../tables/reservations/reservationsStore.ts';
import { Button } from '../../ui/Button.tsx';
import { FittedText } from '../../ui/FittedText.tsx';
import { watchCallerSources } from './callerSources.ts';
import { NARROW_ROOM, NavEntry } from './NavEntry.tsx';
import { navBadge } from './navBadge.ts';
import { ShiftCard } from './ShiftCard.tsx';
import style from './Sidebar.module.css';
import { shownNavItems } from './shownNavItems.ts';
import { liesOverScreen, useCollapsed } from './useCollapsed.ts';

interface Props {
  /** The name of the screen that shows. */
  active: string;
  /**
   * Gets the key of the pressed entry, such as "POS"; the parent has to pass it back as active for
   * the entry to be marked.
   */
  onNavigate: (screen: string) => void;
}

/** Counted inside the stores' selectors, so that an order that changes nothing here draws nothing anew. */
const useWaiting = () => ({
  orders: useOrdersStore(({ onlineOrders }) => onlineOrders.filter(isActiveOrder).length),
  parkedTickets: useOrdersStore(
    // The news that a ticket was deleted need not say that it is none any more.
    ({ posOrders }) =>
      posOrders.filter(({ ticketStatus, status }) => ticketStatus === 'SAVED' && !isCancelledStatus(status)).length,
  ),
  unreadChats: useOrdersStore((state) => state.unreadChatCount),
  newReservations: useReservationsStore((state) => state.newCount),
  waitlist: useReservationsStore((state) => state.waitlistCount),
});

/** An entry hidden by hand that the business can no longer use shows again once it can. */
function useHiddenPruned(mode: string): void {
  // The selector yields whether the service has reported the features; until then the hidden list
  // is left alone.
  const known = useFeaturesStore(areFeaturesKnown);
  const { hidden, hiddenTouched, setHidden } = useNavConfigStore();
  // Changing the list runs this effect again. That ends by itself: once the store holds the
  // shortened list, the filter drops nothing more and the lengths are equal.
  useEffect(() => {
    // setHidden replaces the list, and a key dropped too early would not come back by itself. A
    // list that nobody has touched is not a choice made by hand, so there is nothing to prune.
    if (!known || !hiddenTouched) return;
    const available = hidden.filter((key) => isNavKeyAvailable(key, mode));
    // If "Customers" and "Repairs" are hidden and only "Customers" is available in this mode, 1 is
    // less than 2 and ["Customers"] is stored. Should "Repairs" become available later, it is no
    // longer hidden.
    if (available.length < hidden.length) void setHidden(available);
  }, [known, mode, hidden, hiddenTouched, setHidden]);
}

export function Sidebar({ active, onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const features = useFeaturesStore((state) => state.features);
  const known = useFeaturesStore(areFeaturesKnown);
  const { mode } = useBusinessMode();
  // Subscribes to the whole store, so a new order or hidden list redraws the entries at once.
  const config = useNavConfigStore();
  const waiting = useWaiting();
  // Starts as false, so the Callers entry stays away until the first probe has found a source.
  const [callersAvailable, setCallersAvailable] = useState(false);
  const [collapsed, setCollapsed] = useCollapsed();
  // The probe repeats every minute; the returned stop function ends it when the sidebar goes, and
  // a late answer is then ignored.
  useEffect(() => watchCallerSources(setCallersAvailable), []);
  useHiddenPruned(mode);

  // Goes through the same setter as the head, so this folding is also remembered on the device.
  const uncoverScreen = () => {
    // An open sidebar folds at a window width of 1199 px, where it covers part of the screen, and
    // stays open at 1200 px.
    if (!collapsed && liesOverScreen()) setCollapsed(true);
  };
  const go = (screen: string) => {
    uncoverScreen();
    onNavigate(screen);
  };
  // The call is opened outside the screens, so onNavigate is not used and the active entry stays
  // as it is.
  const callSupport = () => {
    uncoverScreen();
    useSupportCallStore.getState().openCall();
  };
  // A plain function that returns an element, not a component: a component defined in here would
  // be a new type at each render, and React would mount its button anew.
  const footKey = (icon: LucideIcon, textKey: string, onPress: () => void) => (
    <Button wide icon={icon} stacked={collapsed} onPress={onPress}>
      {collapsed ? <FittedText text={t(textKey)} room={NARROW_ROOM} weight={500} /> : t(textKey)}
    </Button>
  );
  return (
    <aside className={clsx(style.sidebar, collapsed && style.collapsed)}>
      <button
        type="button"
        className={style.head}
        aria-expanded={!collapsed}
        aria-label="Velnora POS 3"
        onClick={() => setCollapsed(!collapsed)}
      >
        <img src={logo} alt="" />
        {!collapsed && (
          <span className={style.wordmark}>
            Vel<b>nora</b> <small>POS</small> <b>3</b>
          </span>
        )}
        {collapsed ? <ChevronRight className={style.handle} /> : <ChevronLeft />}
      </button>
      <div className={style.list}>
        <nav className={style.entries}>
          {shownNavItems({ config, mode, features, known, callersAvailable }).map((item) => (
            <NavEntry
              key={item.key}
              item={item}
              badge={navBadge(item.key, waiting)}
              active={item.key === active}
              collapsed={collapsed}
              onPress={go}
            />
          ))}
        </nav>
        <div className={clsx(style.keys, style.support)}>{footKey(Headset, 'tuvo_call_button', callSupport)}</div>
      </div>
      <div className={clsx(style.keys, style.foot)}>
        {!collapsed && <ShiftCard />}
        {footKey(UserCog, 'switch_user_action', () => void useAuthStore.getState().lockRegister())}
      </div>
    </aside>
  );
}
