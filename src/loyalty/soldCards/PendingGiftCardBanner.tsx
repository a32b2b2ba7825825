import { Ticket } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import style from './PendingGiftCardBanner.module.css';
import { recoverByHand, usePendingGiftCardStore } from './pendingGiftCardStore.ts';

/** Names the gift cards that were paid and have no code yet. */
export function PendingGiftCardBanner() {
  const t = useLanguageStore((state) => state.t);
  const { pending, running } = usePendingGiftCardStore();
  if (!pending.length) return null;
  return (
    <div className={style.banner} role="status">
      <Ticket />
      <span>{t('voucher_pending_banner', { count: pending.length })}</span>
      <Button busy={running} onPress={recoverByHand}>
        {t('voucher_pending_recover')}
      </Button>
    </div>
  );
}
