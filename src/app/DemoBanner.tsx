import { useLanguageStore } from '../i18n/languageStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { Banner } from '../ui/Banner.tsx';

/** Says on every screen of a demonstration location that its bookings don't count. */
export function DemoBanner() {
  const demo = useAuthStore(({ user }) => Boolean(user?.restaurant?.demoMode));
  const t = useLanguageStore((state) => state.t);
  if (!demo) return null;
  return (
    <Banner
      tone="demo"
      text={
        <>
          <strong>{t('demo_mode_active')}</strong> {t('demo_mode_hint')}
        </>
      }
    />
  );
}
