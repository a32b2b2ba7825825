import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import style from './OrderLinkBanner.module.css';
import type { OrderLinkVisit } from './orderLinkVisit.ts';

/** Asks whether the last sale has paid what was taken from here into the cart. */
export function OrderLinkBanner({ visit }: { visit: OrderLinkVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { offer, busy } = useStore(visit.store);
  if (!offer) return null;
  const { targetNumber: number, orderLabel: ref, warranty } = offer;
  return (
    <section className={style.banner}>
      <p>{t('repair_link_banner', { number, ref })}</p>
      <Button kind="quiet" onPress={visit.dismissLink}>
        {t('appt_link_dismiss')}
      </Button>
      {!warranty && (
        <Button disabled={busy} onPress={() => void visit.confirmLinkOnly()}>
          {busy ? '…' : t('link_only')}
        </Button>
      )}
      <Button kind="primary" disabled={busy} onPress={() => void visit.confirmLink()}>
        {busy ? '…' : t('link_and_pickup')}
      </Button>
    </section>
  );
}
