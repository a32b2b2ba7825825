/*
 * Lays out two cards, one for the card provider and one for the cash recycler, and decides in one
 * place who sees their fields. The signed-in user comes from the auth store: an owner gets both
 * sets of fields, anybody else a hint in each card, so the fields are not even mounted.
 */
import { Banknote, CreditCard } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { Card } from '../../ui/Card.tsx';
import { OwnerOnlyHint } from '../OwnerOnlyHint.tsx';
import { CardProviderFields } from './CardProviderFields.tsx';
import { RecyclerFields } from './RecyclerFields.tsx';
import style from './SettingsConnectionsTab.module.css';

/** Who takes the cards, and the machine that takes the cash. */
export function SettingsConnectionsTab() {
  const t = useLanguageStore((state) => state.t);
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  return (
    <div className={style.cards}>
      <Card title={t('card_provider_title')} icon={CreditCard}>
        {ownsShop ? <CardProviderFields /> : <OwnerOnlyHint />}
      </Card>
      <Card title={t('cashrecycler_settings_title')} icon={Banknote}>
        {ownsShop ? <RecyclerFields /> : <OwnerOnlyHint />}
      </Card>
    </div>
  );
}
