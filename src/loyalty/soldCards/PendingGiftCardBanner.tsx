import { Ticket } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { Button } from '../../ui/Button.tsx';
import style from './PendingGiftCardBanner.module.css';
import { usePendingGiftCardStore } from './pendingGiftCardStore.ts';

/** Names the gift cards that were paid and have no code yet. */
export function PendingGiftCardBanner() {
  const t = useLanguageStore((state) => state.t);
  const { pending, running, run } = usePendingGiftCardStore();
  if (!pending.length) return null;
  const recover = () =>
    void run('manual').catch((error) => console.warn('[Gutschein] Nachholen gescheitert:', messageOf(error)));
  return (
    <div className={style.banner} role="status">
      <Ticket />
      <span>{t('voucher_pending_banner', { count: pending.length })}</span>
      <Button busy={running} onPress={recover}>
        {t('voucher_pending_recover')}
      </Button>
    </div>
  );
}
