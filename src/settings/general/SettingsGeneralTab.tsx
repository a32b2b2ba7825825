/*
 * Lays out the cards of the general settings in one of two orders. The owner gets the business
 * card, then lock and device together in one column, then the language. Everybody else gets no
 * business card and starts with the language. The info card closes both.
 */
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { BusinessCard } from '../business/BusinessCard.tsx';
import { DeviceCard, InfoCard } from './InfoCards.tsx';
import { LanguageCard } from './LanguageCard.tsx';
import { LockCard } from './LockCard.tsx';
import style from './SettingsGeneralTab.module.css';

/** The everyday settings. What changes during service stands first. */
export function SettingsGeneralTab() {
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  return (
    <div className={style.cards}>
      {ownsShop ? (
        <>
          <BusinessCard />
          <div className={style.column}>
            <LockCard />
            <DeviceCard />
          </div>
          <LanguageCard />
        </>
      ) : (
        <>
          <LanguageCard />
          <LockCard />
          <DeviceCard />
        </>
      )}
      <InfoCard />
    </div>
  );
}
