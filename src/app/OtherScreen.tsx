import type { ComponentType } from 'react';
import { PurchasesScreen } from '../backoffice/purchases/PurchasesScreen.tsx';
import { RepairsScreen } from '../backoffice/repairs/RepairsScreen.tsx';
import { InventoryScreen } from '../backoffice/stock/InventoryScreen.tsx';
import { CallersScreen } from '../contacts/callers/CallersScreen.tsx';
import { MessagesScreen } from '../contacts/chat/MessagesScreen.tsx';
import { CustomersScreen } from '../contacts/customers/CustomersScreen.tsx';
import { CustomerCardsScreen } from '../loyalty/cardScreen/CustomerCardsScreen.tsx';
import { LoyaltyScreen } from '../loyalty/stamps/LoyaltyScreen.tsx';
import { KDSScreen } from '../orders/kitchenDisplay/KDSScreen.tsx';
import { OrdersScreen } from '../orders/overview/OrdersScreen.tsx';
import { POSScreen } from '../selling/POSScreen.tsx';
import { SettingsScreen } from '../settings/SettingsScreen.tsx';
import { RapporteScreen } from '../shifts/RapporteScreen.tsx';
import { AppointmentsScreen } from '../tables/appointments/AppointmentsScreen.tsx';
import { ReservationsScreen } from '../tables/reservations/screen/ReservationsScreen.tsx';
import { TablesScreen } from '../tables/screen/TablesScreen.tsx';
import { TicketsScreen } from '../tickets/screen/TicketsScreen.tsx';

interface ScreenProps {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/** By the names under which the sidebar and other screens open them. */
const screens: Readonly<Record<string, ComponentType<ScreenProps>>> = {
  POS: POSScreen,
  Orders: OrdersScreen,
  KDS: KDSScreen,
  Repairs: RepairsScreen,
  Rapporte: RapporteScreen, // the cash recycler has a tab in it
  Tickets: TicketsScreen,
  Reservations: ReservationsScreen,
  Tables: TablesScreen,
  Appointments: AppointmentsScreen,
  Customers: CustomersScreen,
  CustomerCards: CustomerCardsScreen,
  Loyalty: LoyaltyScreen,
  Messages: MessagesScreen,
  Callers: CallersScreen,
  Inventory: InventoryScreen,
  Purchases: PurchasesScreen,
  Settings: SettingsScreen,
};

interface Props {
  name: string;
  onNavigate: (screen: string) => void;
}

/** The screen of this name; an unknown one opens the selling screen. */
export function OtherScreen({ name, onNavigate }: Props) {
  const Screen = screens[name] ?? POSScreen;
  return <Screen onNavigate={onNavigate} />;
}
