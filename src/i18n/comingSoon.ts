import { showAlert } from '../platform/notices.ts';
import { useLanguageStore } from './languageStore.ts';

/** Says that a part of the register is not built yet, named by the key of its title. */
export function showComingSoon(titleKey: string): void {
  const { t } = useLanguageStore.getState();
  showAlert(t(titleKey), t('provider_coming_soon'));
}
