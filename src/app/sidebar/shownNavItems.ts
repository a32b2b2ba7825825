import { NAV_ITEMS, type NavItem } from '../../settings/sidebar/navItems.ts';
import { resolveEffectiveHidden, resolveNavOrder } from '../../settings/sidebar/navRules.ts';
import type { LocationFeatures } from '../../shop/featuresStore.ts';

interface Given {
  config: { order: readonly string[]; hidden: readonly string[]; hiddenTouched: boolean };
  mode: string;
  features: Pick<LocationFeatures, 'chat' | 'reservation' | 'stampCard' | 'customerCardTab'>;
  /** The service has said what the location uses. */
  known: boolean;
  callersAvailable: boolean;
}

/** The entries of the sidebar, in order. What the location may use is shown until the service says that it doesn't. */
export function shownNavItems({ config, mode, features, known, callersAvailable }: Given): NavItem[] {
  const hidden = resolveEffectiveHidden(config.hidden, config.hiddenTouched, mode);
  const unused: Record<string, boolean> = {
    Messages: !features.chat,
    Reservations: known && !features.reservation,
    Loyalty: known && !features.stampCard,
    CustomerCards: known && !features.customerCardTab,
    Callers: !callersAvailable,
  };
  const keys = resolveNavOrder(
    config.order,
    NAV_ITEMS.map(({ key }) => key),
  );
  return keys
    .filter((key) => (key === 'Settings' || !hidden.includes(key)) && !unused[key])
    .flatMap((key) => NAV_ITEMS.find((item) => item.key === key) ?? []);
}
