/*
 * Shows a card whose button opens the dialog for testing the card terminal, and shows nothing
 * where the test would be of no use.
 */
import { CreditCard } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useCardTerminals } from '../../payment/cards/cardTerminals.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { isTimAvailable } from '../../terminals/worldline/timTerminal.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { useSettings } from '../settingsStore.ts';

/** Leads owners to the test console, on a device that can drive such a terminal. */
export function TerminalTestCard() {
  const t = useLanguageStore((state) => state.t);
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  const preference = useCardTerminals((state) => state.preference);
  const openDialog = useSettings((state) => state.openDialog);
  // All three must hold: the user is an owner, the terminal module is available, and the preferred
  // terminal is WORLDLINE or ASK, the latter leaving the choice open. The check stands after the
  // hooks because React needs them called in the same order on each render.
  if (!ownsShop || !isTimAvailable() || !['WORLDLINE', 'ASK'].includes(preference)) return null;
  return (
    <Card title={t('settings_tim_test_title')} icon={CreditCard}>
      <p>{t('settings_tim_test_desc')}</p>
      <Button onPress={() => openDialog('timTestOpen')}>{t('settings_tim_open')}</Button>
    </Card>
  );
}
