import { LogOut, UserCog } from 'lucide-react';
import { useEffect } from 'react';
import { keepPromotionsCurrent } from '../cart/promotions/promotionUpkeep.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { OrderOverlay } from '../orders/OrderOverlay.tsx';
import { loadDeclarationState } from '../printing/declarations.ts';
import { useCartBroadcast } from '../selling/cartBroadcast.ts';
import { useAuthStore } from '../session/authStore.ts';
import { RegisterLockOverlay } from '../session/LockOverlay.tsx';
import { initOfflineSync } from '../session/offlineSync.ts';
import { FailedSyncBanner } from '../session/unsent/FailedSyncBanner.tsx';
import { PendingParksBanner } from '../session/unsent/PendingParksBanner.tsx';
import { Button } from '../ui/Button.tsx';
import { EmptyState } from '../ui/EmptyState.tsx';
import { DemoBanner } from './DemoBanner.tsx';
import style from './MainApp.module.css';

/** The main shell: so far only who is signed in, and the way out. */
export function MainApp() {
  const t = useLanguageStore((state) => state.t);
  const { user, logout, lockRegister } = useAuthStore();
  useEffect(initOfflineSync, []);
  useCartBroadcast();
  useEffect(keepPromotionsCurrent, []);
  useEffect(() => void loadDeclarationState(), []);
  return (
    <div className={style.shell}>
      <DemoBanner />
      <FailedSyncBanner />
      <PendingParksBanner />
      <main className={style.screen}>
        <EmptyState
          icon={LogOut}
          title={user?.name ?? user?.email ?? ''}
          hint={user?.location?.name}
          action={
            <>
              <Button icon={UserCog} onPress={lockRegister}>
                {t('switch_user_action')}
              </Button>
              <Button onPress={logout}>{t('pos_logout')}</Button>
            </>
          }
        />
      </main>
      <OrderOverlay />
      <RegisterLockOverlay />
    </div>
  );
}
