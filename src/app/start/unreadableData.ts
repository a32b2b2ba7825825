import { SET_ASIDE } from '../../../host/setAside.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { surely } from '../../platform/surely.ts';

/** Tells what the host could not read at its start, again at each start until somebody has confirmed it. */
export async function tellUnreadableData(): Promise<void> {
  const { t } = useLanguageStore.getState();
  for (const [key, what] of Object.entries(await surely(() => storage.getAll(SET_ASIDE)))) {
    if (what === 'demonstration') continue;
    const path = key.slice(SET_ASIDE.length);
    const text = what === 'storage' ? t('storage_unreadable_msg', { path }) : t('credentials_unreadable_msg');
    const confirm = () => void storage.remove(key).catch(() => {});
    showAlert(t('device_data_unreadable'), text, [{ label: 'OK', onPress: confirm }], false);
  }
}
