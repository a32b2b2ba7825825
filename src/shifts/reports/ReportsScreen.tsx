import { ChartColumn } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { canSeeRevenue } from '../../session/signedInUser.ts';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';

/** The figures of the business, for whoever may see its revenue. Not built yet. */
export function ReportsScreen() {
  const t = useLanguageStore((state) => state.t);
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  return seesRevenue ? (
    <EmptyState icon={ChartColumn} title={t('rapporte_reports')} hint={t('provider_coming_soon')} />
  ) : (
    <EmptyState icon={ChartColumn} title={t('revenue_hidden_title')} hint={t('revenue_hidden_staff')} />
  );
}
