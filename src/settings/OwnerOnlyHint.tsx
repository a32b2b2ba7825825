import { useLanguageStore } from '../i18n/languageStore.ts';
import { Hint } from '../ui/Hint.tsx';

/** Stands in a card in place of what only owners set. */
export function OwnerOnlyHint() {
  const t = useLanguageStore((state) => state.t);
  return <Hint text={t('settings_owner_only')} />;
}
