/*
 * Lists the register's screens with their labels and icons. The array's order is the default order
 * of the sidebar, so moving a line here moves the entry wherever no other order is set.
 * NavOrderDialog looks up its rows here by key.
 */
import {
  Award,
  Boxes,
  Calculator,
  Calendar,
  CalendarClock,
  ChartColumn,
  ClipboardList,
  Coins,
  CreditCard,
  LayoutGrid,
  type LucideIcon,
  MessageSquare,
  MonitorPlay,
  PhoneIncoming,
  ReceiptText,
  Settings,
  Users,
  Wrench,
} from 'lucide-react';

/**
 * Ties a screen's name to what the sidebar shows for it.
 */
export interface NavItem {
  /** The name of the screen. */
  key: string;
  /**
   * A translation key, not the text itself; it is translated when shown, so the label follows the
   * chosen language.
   */
  labelKey: string;
  /**
   * The component, not a rendered element, so whoever shows the entry creates it.
   */
  Icon: LucideIcon;
}

/** Every screen of the register, in the order that the sidebar has by default. */
export const NAV_ITEMS: readonly NavItem[] = [
  { key: 'POS', labelKey: 'nav_pos', Icon: Calculator },
  { key: 'Orders', labelKey: 'nav_orders', Icon: ClipboardList },
  { key: 'CustomerCards', labelKey: 'nav_customer_cards', Icon: CreditCard },
  { key: 'Tickets', labelKey: 'nav_tickets', Icon: ReceiptText },
  { key: 'Tables', labelKey: 'nav_tables', Icon: LayoutGrid },
  { key: 'KDS', labelKey: 'nav_kds', Icon: MonitorPlay },
  { key: 'Customers', labelKey: 'nav_customers', Icon: Users },
  { key: 'Callers', labelKey: 'nav_callers', Icon: PhoneIncoming },
  { key: 'Inventory', labelKey: 'nav_inventory', Icon: Boxes },
  { key: 'Repairs', labelKey: 'nav_repairs', Icon: Wrench },
  { key: 'Purchases', labelKey: 'nav_purchases', Icon: Coins },
  { key: 'Appointments', labelKey: 'nav_appointments', Icon: CalendarClock },
  { key: 'Loyalty', labelKey: 'nav_loyalty', Icon: Award },
  { key: 'Rapporte', labelKey: 'nav_rapporte', Icon: ChartColumn },
  { key: 'Messages', labelKey: 'nav_messages', Icon: MessageSquare },
  { key: 'Reservations', labelKey: 'nav_reservations', Icon: Calendar },
  { key: 'Settings', labelKey: 'nav_settings', Icon: Settings },
];
