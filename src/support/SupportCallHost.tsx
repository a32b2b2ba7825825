import { useLanguageStore } from '../i18n/languageStore.ts';
import { Alert } from '../ui/dialogs/Alert.tsx';
import { useSupportCallStore } from './supportCallStore.ts';

interface Props {
  /** The name of the active screen, for whoever takes the call. */
  screen: string;
}

/** Shows the support call while it is open. No calls can be made yet, and it says so. */
export function SupportCallHost(_props: Props) {
  const t = useLanguageStore((state) => state.t);
  const { open, closeCall } = useSupportCallStore();
  if (!open) return null;
  return (
    <Alert
      title={t('tuvo_call_title')}
      message={t('tuvo_call_err_not_available')}
      buttons={[{ label: t('close') }]}
      dismissable
      onAnswer={closeCall}
    />
  );
}
