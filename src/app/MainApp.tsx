import { LogOut, UserCog } from 'lucide-react';
import { useEffect } from 'react';
import { keepPromotionsCurrent } from '../cart/promotions/promotionUpkeep.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { OrderOverlay } from '../orders/OrderOverlay.tsx';
import { offerInterruptedLegs } from '../payment/interruptedLegs.ts';
import { loadDeclarationState } from '../printing/declarations.ts';
import { useCartBroadcast } from '../selling/cartBroadcast.ts';
import { POSScreen } from '../selling/POSScreen.tsx';
import { useAuthStore } from '../session/authStore.ts';
import { RegisterLockOverlay } from '../session/LockOverlay.tsx';
import { initOfflineSync } from '../session/offlineSync.ts';
import { FailedSyncBanner } from '../session/unsent/FailedSyncBanner.tsx';
import { PendingParksBanner } from '../session/unsent/PendingParksBanner.tsx';
import { flushTimTxEventBacklog } from '../terminals/terminalEvents.ts';
import { IconButton } from '../ui/IconButton.tsx';
import { DemoBanner } from './DemoBanner.tsx';
import style from './MainApp.module.css';

/** The main shell: so far the selling screen, who is signed in, and the way out. */
export function MainApp() {
  const t = useLanguageStore((state) => state.t);
  const { user, logout, lockRegister } = useAuthStore();
  useEffect(initOfflineSync, []);
  useEffect(() => void offerInterruptedLegs(), []);
  useEffect(() => void flushTimTxEventBacklog(), []);
  useCartBroadcast();
  useEffect(keepPromotionsCurrent, []);
  useEffect(() => void loadDeclarationState(), []);
  return (
    <div className={style.shell}>
      <aside className={style.side}>
        <span>{user?.name ?? user?.email}</span>
        <IconButton icon={UserCog} label={t('switch_user_action')} onPress={lockRegister} />
        <IconButton icon={LogOut} label={t('pos_logout')} onPress={logout} />
      </aside>
      <div className={style.column}>
        <DemoBanner />
        <FailedSyncBanner />
        <PendingParksBanner />
        <main className={style.screen}>
          <POSScreen />
        </main>
      </div>
      <OrderOverlay />
      <RegisterLockOverlay />
    </div>
  );
}
