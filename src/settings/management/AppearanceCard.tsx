/*
 * Offers the colour theme, the switches for the sidebar's entries and, to the owner, the switch
 * for accepting points. Each part has its own source: the theme comes from the settings store, the
 * entries from useNavSettings, and the points from the features store with their handlers in the
 * settings store. Every change goes to its handler at once, without a save button.
 */
import { Palette } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { areFeaturesKnown, useFeaturesStore } from '../../shop/featuresStore.ts';
import { Card } from '../../ui/Card.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { ReadAgain } from '../ReadAgain.tsx';
import { useSettings } from '../settingsStore.ts';
import { NAV_ITEMS } from '../sidebar/navItems.ts';
import { useNavSettings } from '../sidebar/useNavSettings.ts';
import style from './AppearanceCard.module.css';

/**
 * These get no switch below. Hiding the settings from here would take away the entry that leads
 * back to this card.
 */
const ALWAYS_SHOWN = ['POS', 'Settings'];

/** The colours, and which screens the sidebar leads to. */
export function AppearanceCard() {
  const t = useLanguageStore((state) => state.t);
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  const { themeMode, themeChanged, chooseTheme } = useSettings((state) => state);
  return (
    <Card title={t('theme_mode_title')} icon={Palette}>
      <div className={style.theme}>
        <Segments
          items={[
            { key: 'dark', label: t('theme_dark') },
            { key: 'light', label: t('theme_light') },
          ]}
          value={themeMode}
          onChange={chooseTheme}
        />
        {themeChanged && <Hint text={t('theme_restart_hint')} />}
      </div>
      <NavVisibility />
      {ownsShop && <VPointsSwitch />}
    </Card>
  );
}

function NavVisibility() {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  // True only once the business data is no longer loading, the channels are not among what is
  // unread, and both dine-in and reservations are off. Without the first two checks, values that
  // are not read yet could pass for switched off and bring up the hint too early.
  const hasNoTables = useSettings(
    ({ businessLoading, unreadBusiness, fulfillment: { allowDineIn, reservationEnabled } }) =>
      !businessLoading && !unreadBusiness.includes('channels') && !allowDineIn && !reservationEnabled,
  );
  // What is kept is the list of hidden keys, so a switch shows the opposite: it is on while its
  // key is not in effectiveHidden. Entries that are not available get no switch at all, whether
  // hidden or not.
  const { isAvailable, effectiveHidden, isDefault, showNavItem } = useNavSettings();
  return (
    <>
      <Field label={t('nav_visibility_title')}>
        <div className={style.entries}>
          {NAV_ITEMS.filter(({ key }) => !ALWAYS_SHOWN.includes(key) && isAvailable(key)).map(
            ({ key, labelKey, Icon }) => (
              <Switch
                key={key}
                icon={Icon}
                label={t(labelKey)}
                checked={!effectiveHidden.includes(key)}
                onChange={(on) => showNavItem(key, on)}
              />
            ),
          )}
        </div>
      </Field>
      {ownsShop && hasNoTables && <Hint text={t('nav_hide_hint')} />}
      {isDefault && !isFood && <Hint text={t('nav_mode_default_hint')} />}
    </>
  );
}

/** Shows what the service says, and never only what somebody has pressed. */
function VPointsSwitch() {
  const t = useLanguageStore((state) => state.t);
  // Pressing does not move the switch by itself; it follows this value, and changes when the
  // features store does.
  const isAccepted = useFeaturesStore(({ features }) => features.vPointsAccept);
  const isKnown = useFeaturesStore(areFeaturesKnown);
  const { pointsBusy, pointsUnread, handleToggleVPoints, readVPoints } = useSettings((state) => state);
  // Either reason is enough to disable the switch, since its position would then say nothing
  // reliable. Reading again is offered as well, except while pointsBusy is set.
  const isUnread = pointsUnread || !isKnown;
  return (
    <div className={style.points}>
      <Switch
        label={t('vpoints_accept')}
        hint={t('vpoints_accept_hint')}
        checked={isAccepted}
        disabled={pointsBusy || isUnread}
        onChange={(accept) => void handleToggleVPoints(accept)}
      />
      {isUnread && !pointsBusy && <ReadAgain read={readVPoints} />}
    </div>
  );
}
