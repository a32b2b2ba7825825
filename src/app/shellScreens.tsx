import type { ComponentType } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { EmptyState } from '../ui/EmptyState.tsx';
import { NAV_ITEMS } from './sidebar/navItems.ts';

export interface ScreenProps {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/** The screens by the names under which the sidebar and other screens open them. */
const screens: Readonly<Record<string, ComponentType<ScreenProps>>> = {};

interface Props {
  name: string;
  onNavigate: (screen: string) => void;
}

/** The screen of this name; one that is not built yet says so. An unknown name opens the selling screen. */
export function ActiveScreen({ name, onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const known = NAV_ITEMS.find(({ key }) => key === name);
  const Screen = screens[known ? name : 'POS'];
  if (Screen) return known ? <Screen onNavigate={onNavigate} /> : <Screen />;
  const { Icon, labelKey } = known ?? (NAV_ITEMS[0] as (typeof NAV_ITEMS)[number]);
  return <EmptyState icon={Icon} title={t(labelKey)} hint={t('provider_coming_soon')} />;
}
