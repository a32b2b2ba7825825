import { LogOut } from 'lucide-react';
import { useEffect } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { initOfflineSync } from '../session/offlineSync.ts';
import { Button } from '../ui/Button.tsx';
import { EmptyState } from '../ui/EmptyState.tsx';
import { DemoBanner } from './DemoBanner.tsx';
import style from './MainApp.module.css';

/** The main shell: so far only who is signed in, and the way out. */
export function MainApp() {
  const t = useLanguageStore((state) => state.t);
  const { user, logout } = useAuthStore();
  useEffect(initOfflineSync, []);
  return (
    <div className={style.shell}>
      <DemoBanner />
      <main className={style.screen}>
        <EmptyState
          icon={LogOut}
          title={user?.name ?? user?.email ?? ''}
          hint={user?.location?.name}
          action={<Button onPress={logout}>{t('pos_logout')}</Button>}
        />
      </main>
    </div>
  );
}
