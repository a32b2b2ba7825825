import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import type { Loaded } from '../service/loadedList.ts';
import { Button } from '../ui/Button.tsx';
import { EmptyState } from '../ui/lists/EmptyState.tsx';
import { Spinner } from '../ui/Spinner.tsx';

interface Props<Item> {
  loaded: Loaded<Item>;
  icon: LucideIcon;
  onRetry: () => void;
  children: (items: readonly Item[]) => ReactNode;
}

/** A list once it is there. What could not be loaded must not look as if there were none. */
export function WhenLoaded<Item>({ loaded: { items, failed }, icon, onRetry, children }: Props<Item>) {
  const t = useLanguageStore((state) => state.t);
  if (items) return children(items);
  if (!failed) return <Spinner large />;
  return (
    <EmptyState
      icon={icon}
      title={t('load_error')}
      action={<Button onPress={onRetry}>{t('menu_manager_retry')}</Button>}
    />
  );
}
