import { useLanguageStore } from '../../i18n/languageStore.ts';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { useSettings } from '../settingsStore.ts';

/** Saves all fields of the tab, whichever of its buttons is pressed. */
export function SaveTerminals() {
  const t = useLanguageStore((state) => state.t);
  const saveLocalTerminals = useSettings((state) => state.saveLocalTerminals);
  return <WorkButton work={() => saveLocalTerminals()}>{t('save')}</WorkButton>;
}
