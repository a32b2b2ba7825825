import { Banknote } from 'lucide-react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { EmptyState } from '../ui/lists/EmptyState.tsx';

/** What the cash recycler holds, and cash that is moved in and out of it by hand. Its screen is not built yet. */
export function RecyclerTab() {
  const t = useLanguageStore((state) => state.t);
  return <EmptyState icon={Banknote} title={t('cashrecycler_settings_title')} hint={t('provider_coming_soon')} />;
}
