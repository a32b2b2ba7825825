/*
 * Draws one button of the sidebar with its icon, its name and, while something waits, a badge. It
 * keeps no state: the parent says whether it is active or collapsed, and a press hands the item's
 * key back as the screen to open.
 */
import clsx from 'clsx';
import { useEffect, useRef } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { NavItem } from '../../settings/sidebar/navItems.ts';
import { Badge } from '../../ui/Badge.tsx';
import { FittedText } from '../../ui/FittedText.tsx';
import style from './NavEntry.module.css';
import type { NavBadge } from './navBadge.ts';

/** For a name in the narrow sidebar, in the size of its letters. */
export const NARROW_ROOM = 63 / 12;

interface Props {
  item: NavItem;
  badge: NavBadge | undefined;
  active: boolean;
  collapsed: boolean;
  onPress: (screen: string) => void;
}

/**
 * The "attention" kind alerts only while the entry is not active, so opening its screen quiets it
 * even if the count stays.
 */
export function NavEntry({ item: { key, labelKey, Icon }, badge, active, collapsed, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  // No badge becomes a count of 0, which draws neither a Badge nor a kind's style.
  const { count, kind } = badge ?? { count: 0, kind: undefined };
  // A waitlist of 3 is put into words in the wide sidebar; the narrow one shows just 3.
  const inWords = kind === 'waitlist' && !collapsed;
  const ref = useRef<HTMLButtonElement>(null);
  // In a list that scrolls, the active entry may be out of sight. "nearest" moves nothing if it is
  // already in full view.
  useEffect(() => {
    if (active) ref.current?.scrollIntoView({ block: 'nearest' });
  }, [active]);
  return (
    <button
      ref={ref}
      type="button"
      className={clsx(
        style.entry,
        kind && style[kind],
        kind === 'attention' && !active && style.alerting,
        collapsed && style.collapsed,
        key === 'POS' && style.home,
      )}
      aria-current={active ? 'page' : undefined}
      onClick={() => onPress(key)}
    >
      <Icon />
      <span className={style.label}>
        {collapsed ? <FittedText text={t(labelKey)} room={NARROW_ROOM} weight={active ? 700 : 500} /> : t(labelKey)}
      </span>
      {count > 0 && <Badge tone="count" text={inWords ? t('reservations_waitlist_badge', { n: count }) : count} />}
    </button>
  );
}
