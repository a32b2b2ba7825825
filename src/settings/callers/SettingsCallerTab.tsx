/*
 * Decides whether the caller tab shows its controls or one line saying why there are none. The
 * role comes from the auth store and availability from the settings store; the sections get no
 * props.
 */
import { PhoneIncoming } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { Card } from '../../ui/Card.tsx';
import { useSettings } from '../settingsStore.ts';
import { AdapterSource, ModemSource, RouterSource } from './CallSources.tsx';
import { NumberTest } from './NumberTest.tsx';
import { PairedPhones } from './PairedPhones.tsx';
import style from './SettingsCallerTab.module.css';

/** Everything that can tell the register who calls. */
export function SettingsCallerTab() {
  const t = useLanguageStore((state) => state.t);
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  const callerAvailable = useSettings((state) => state.callerAvailable);
  // Staff get 'settings_owner_only' and an owner whose service answered 404 gets
  // 'caller_not_available'. For null, when no answer has come yet, the strict comparison gives
  // false and the sections show.
  const missing = ownsShop ? callerAvailable === false && 'caller_not_available' : 'settings_owner_only';
  return (
    <Card title={t('caller_settings_title')} icon={PhoneIncoming}>
      {missing ? (
        <p className={style.hint}>{t(missing)}</p>
      ) : (
        <div className={style.sources}>
          <PairedPhones />
          <RouterSource />
          <AdapterSource />
          <ModemSource />
          <NumberTest />
        </div>
      )}
    </Card>
  );
}
