import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import style from './OrderLinkBanner.module.css';
import type { OrderLinkVisit } from './orderLinkVisit.ts';

/** Asks whether the customer takes along what was just paid. */
export function OrderLinkBanner({ visit }: { visit: OrderLinkVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { offer } = useStore(visit.store);
  if (!offer?.paidBy) return null;
  return (
    <section className={style.banner}>
      <p>{t('repair_link_banner', { number: offer.number, ref: offer.paidBy.label })}</p>
      <Button kind="quiet" onPress={visit.dismissLink}>
        {t('appt_link_dismiss')}
      </Button>
      <WorkButton key={offer.jobId} kind="primary" work={visit.confirmLink}>
        {t('link_and_pickup')}
      </WorkButton>
    </section>
  );
}
