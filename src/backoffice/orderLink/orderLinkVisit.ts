import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { Stop } from '../../platform/clock.ts';
import { showAlert } from '../../platform/notices.ts';
import { isPast, type Job } from '../jobs/jobRecord.ts';
import type { JobsVisit } from '../jobs/jobsVisit.ts';
import type { Repair } from '../repairs/repair.ts';
import { printRepairCompletion } from '../repairs/repairPrints.ts';
import type { SpecialOrdersVisit } from '../specialOrders/specialOrdersVisit.ts';
import { chargesHere, forgetCharges, type JobCharge } from './jobCharges.ts';
import { findMissedJobSales, onJobPaid } from './jobSales.ts';

export type OrderLinkVisit = ReturnType<typeof createOrderLinkVisit>;

const listed = <Item extends Job>({ list }: JobsVisit<Item>, { jobId }: JobCharge): Item | undefined =>
  list.getState().items?.find(({ id }) => id === jobId);

/** Offers to hand out what a sale has paid, as long as it is listed and still there. */
export function createOrderLinkVisit(repairs: JobsVisit<Repair>, specialOrders: SpecialOrdersVisit) {
  const store = createStore<{ offer: JobCharge | null }>(() => ({ offer: null }));
  const jobOf = (charge: JobCharge): Job | undefined =>
    charge.pays === 'repair' ? listed(repairs, charge) : listed(specialOrders, charge);

  /** The last one first: its customer stands there. */
  function look(): void {
    const offer = chargesHere().findLast((charge) => {
      const job = charge.pays !== 'deposit' && charge.paidBy && jobOf(charge);
      return job && !isPast(job);
    });
    store.setState({ offer: offer ?? null });
  }

  const pickUp = <Item extends Job>(
    jobs: JobsVisit<Item>,
    charge: JobCharge,
    titleKey: string,
    print?: (job: Item) => unknown,
  ): Promise<void> =>
    jobs.occupied(async () => {
      const job = listed(jobs, charge);
      const done = job && (await jobs.putPickup({ ...job, orderId: charge.paidBy?.id }, charge));
      if (!done) return;
      const { t } = useLanguageStore.getState();
      showAlert(t(titleKey), t('repair_link_done'));
      void print?.(done);
    });

  return {
    store,
    open: (): Stop => {
      const stops = [
        repairs.list.subscribe(look),
        specialOrders.list.subscribe(look),
        onJobPaid(() => {
          void repairs.load({ silent: true });
          void specialOrders.load({ silent: true });
        }),
      ];
      void findMissedJobSales().then(() => {
        if (chargesHere().some(({ pays }) => pays === 'rest')) void specialOrders.load();
      });
      return () => {
        for (const stop of stops) stop();
        for (const charge of chargesHere()) {
          const job = jobOf(charge);
          if (job && isPast(job)) void forgetCharges(charge.jobId);
        }
      };
    },
    dismissLink: (): void => {
      const { offer } = store.getState();
      if (offer) void forgetCharges(offer.jobId);
      look();
    },
    confirmLink: async (): Promise<void> => {
      const { offer } = store.getState();
      if (offer?.pays === 'repair') await pickUp(repairs, offer, 'repairs_title', printRepairCompletion);
      else if (offer) await pickUp(specialOrders, offer, 'special_orders_title');
    },
  };
}
