/*
 * Shows two cards of facts to read: the id of this device, and the signed-in user with role,
 * business, VAT number and version. The values come from the settings store and the session store,
 * and neither card loads anything itself. What has not arrived yet therefore shows as a dash, a
 * warning badge or an empty place. The one action is the logout button, which hands over to the
 * settings store.
 */
import { Info, LogOut, Tablet } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { textOf } from '../../platform/outsideData.ts';
import { version } from '../../platform/version.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './InfoCards.module.css';
import { MakerLogo } from './MakerLogo.tsx';

export function DeviceCard() {
  const t = useLanguageStore((state) => state.t);
  // Stays an empty string until loadDeviceSettings has got the id, and also when getting it
  // failed; both show as a dash.
  const deviceId = useSettings((state) => state.deviceId);
  return (
    <Card title={t('settings_card_device')} icon={Tablet}>
      <dl className={style.facts}>
        <dt>{t('device_id_label')}</dt>
        <dd className={style.copied}>{deviceId || '-'}</dd>
      </dl>
    </Card>
  );
}

/** Who works here, for whom, with what; and the way out. */
export function InfoCard() {
  const t = useLanguageStore((state) => state.t);
  const user = useAuthStore((state) => state.user);
  // The selector gives out the finished text instead of the settings object, so edits to other
  // receipt settings do not render this card again. An empty text brings up the badge.
  const vatNumber = useSettings(({ receiptSettings }) => textOf(receiptSettings.vatNumber));
  const handleLogout = useSettings((state) => state.handleLogout);
  return (
    <Card title={t('sub_info')} icon={Info} wide>
      <div className={style.about}>
        <dl className={style.facts}>
          <dt>{t('user_label')}</dt>
          <dd>{user?.name || user?.email}</dd>
          <dt>{t('role_label')}</dt>
          <dd>{t(isOwner(user) ? 'role_owner' : 'role_staff')}</dd>
          <dt>{t('business_name')}</dt>
          <dd>{user?.restaurant?.name || '-'}</dd>
          <dt>{t('vat_number_label')}</dt>
          <dd>{vatNumber || <Badge tone="warning" text={t('vat_number_missing')} />}</dd>
          <dt>Version</dt>
          <dd>{version}</dd>
        </dl>
        <div className={style.maker}>
          <p>
            <MakerLogo />
            {t('settings_made_by')}
          </p>
          <Button icon={LogOut} onPress={handleLogout}>
            {t('pos_logout')}
          </Button>
        </div>
      </div>
    </Card>
  );
}
