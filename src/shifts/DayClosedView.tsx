import { LockKeyhole } from 'lucide-react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { dayClosedReopenMessage, reopenAllowedAtPending } from '../session/reopenMessage.ts';
import { EmptyState } from '../ui/lists/EmptyState.tsx';

/** In place of the selling screen after the day close. The register cannot be opened here yet. */
export function DayClosedView() {
  const { t, language } = useLanguageStore();
  const reopenAllowedAt = useRegisterStatusStore((state) => state.reopenAllowedAt);
  const opensLater = reopenAllowedAtPending(reopenAllowedAt) !== null;
  return (
    <EmptyState
      icon={LockKeyhole}
      title={t('register_closed')}
      hint={opensLater && dayClosedReopenMessage(t, reopenAllowedAt, language)}
    />
  );
}
