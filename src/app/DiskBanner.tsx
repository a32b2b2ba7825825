import { useLanguageStore } from '../i18n/languageStore.ts';
import { useHostStore } from '../platform/host.ts';
import { Banner } from '../ui/Banner.tsx';

/** Says as long as the device can keep nothing: a sale is booked then only if the service answers. */
export function DiskBanner() {
  const disk = useHostStore((state) => state.disk);
  const t = useLanguageStore((state) => state.t);
  if (disk === 'working') return null;
  return <Banner text={disk === 'full' ? t('disk_full_banner') : t('disk_failing_banner')} />;
}
