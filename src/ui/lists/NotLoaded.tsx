import type { LucideIcon } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../Button.tsx';
import { EmptyState } from './EmptyState.tsx';

interface Props {
  icon: LucideIcon;
  /** Why, where it is known. */
  hint?: string;
  onRetry: () => void;
}

/** In place of a list that could not be loaded: it must not look as if there were none. */
export function NotLoaded({ icon, hint, onRetry }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <EmptyState
      icon={icon}
      title={t('load_error')}
      hint={hint}
      action={<Button onPress={onRetry}>{t('menu_manager_retry')}</Button>}
    />
  );
}
