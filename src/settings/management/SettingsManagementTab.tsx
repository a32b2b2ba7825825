/*
 * Puts together the management settings: products, promotions and working times for the owner, and
 * sounds, appearance and the order of the sidebar for everybody. The cards for products,
 * promotions and order only open a dialog, by giving its name to openDialog in the settings store.
 * The working times are shown as they lie in that store; nothing here reads them.
 */
import { BadgePercent, Clock, ListOrdered, Package } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { useSettings } from '../settingsStore.ts';
import { AppearanceCard } from './AppearanceCard.tsx';
import style from './SettingsManagementTab.module.css';
import { SoundCard } from './SoundCard.tsx';
import { formatWorkingTime } from './workingTime.ts';

/** What the owner manages at the till, and what this register sounds and looks like. */
export function SettingsManagementTab() {
  // The three cards for the owner do not ask for the role themselves, so whoever places one
  // elsewhere has to bring this check along.
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  return (
    <div className={style.cards}>
      {ownsShop && (
        <div className={style.managed}>
          <ProductsCard />
          <PromotionsCard />
          <WorkingTimeCard />
        </div>
      )}
      <SoundCard />
      <div className={style.broad}>
        <AppearanceCard />
        <NavOrderCard />
      </div>
    </div>
  );
}

function ProductsCard() {
  const t = useLanguageStore((state) => state.t);
  const openDialog = useSettings((state) => state.openDialog);
  // While receipt or terminal edits are still unsaved, the button steps back to the secondary
  // look. It can be pressed all the same.
  const waits = useSettings(({ receiptDirty, terminalsDirty }) => receiptDirty || terminalsDirty);
  return (
    <Card title={t('product_manager_title')} icon={Package}>
      <p>{t('settings_products_desc')}</p>
      <Hint text={t('surcharge_hint')} />
      <Button kind={waits ? 'secondary' : 'primary'} main onPress={() => openDialog('menuManagerOpen')}>
        {t('product_manager_title')}
      </Button>
    </Card>
  );
}

function PromotionsCard() {
  const t = useLanguageStore((state) => state.t);
  const openDialog = useSettings((state) => state.openDialog);
  return (
    <Card title={t('promotions_title')} icon={BadgePercent}>
      <p>{t('promotions_desc')}</p>
      <Button main onPress={() => openDialog('promotionsOpen')}>
        {t('promotions_title')}
      </Button>
    </Card>
  );
}

function WorkingTimeCard() {
  const t = useLanguageStore((state) => state.t);
  const entries = useSettings((state) => state.timeclockEntries);
  const isUnsupported = useSettings((state) => state.timeclockUnsupported);
  // The order counts. An unsupported time clock is asked for first, because missing entries would
  // otherwise read as loading. After that, missing entries mean loading and an empty list gets its
  // own note. With at least one entry the last part gives false, and the list is shown.
  const note = isUnsupported ? 'server_update_required' : !entries ? 'loading' : !entries.length && 'timeclock_empty';
  return (
    <Card title={t('timeclock_entries_title')} icon={Clock}>
      {note ? (
        <p>{t(note)}</p>
      ) : (
        <dl className={style.worked}>
          {entries?.map(({ name, minutes }) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{formatWorkingTime(minutes)}</dd>
            </div>
          ))}
        </dl>
      )}
      <Hint text={t('timeclock_panel_hint')} />
    </Card>
  );
}

function NavOrderCard() {
  const t = useLanguageStore((state) => state.t);
  const openDialog = useSettings((state) => state.openDialog);
  // Stands in the action place of the card, not in its body as the buttons for products and
  // promotions do.
  const button = <Button onPress={() => openDialog('navOrderOpen')}>{t('nav_order_title')}</Button>;
  return (
    <Card title={t('nav_order_title')} icon={ListOrdered} action={button}>
      <Hint text={t('nav_order_hint')} />
    </Card>
  );
}
