import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf, formatFrancs } from '../../money.ts';
import { after, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { isRecord, listIn, withIds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { isExpiredSession, isRefused, noAnswer } from '../../service/apiFailure.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { soldAt } from '../../service/orders/soldAt.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { isCovered, type SpecialOrder } from '../specialOrders/specialOrder.ts';
import { chargesHere, type JobCharge, jobCharges } from './jobCharges.ts';
import { paidCharges } from './paidCharges.ts';
import { linesOf } from './soldLines.ts';

/*
 * A repair or special order is paid in the cart like anything else. Once the sale is booked, the job knows of it: however many
 * others are served before, also when it was parked and paid at another register, or this one was started again meanwhile.
 */

const UNSOLD_MS = 30 * 24 * 60 * 60 * 1000;

const listeners = new Set<() => void>();

/** Hears when a sale has paid something for a job; answers with what ends that. */
export function onJobPaid(listener: () => void): Stop {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** A job as the service shows it. A repair has no deposit and no agreed price. */
type KnownJob = Pick<SpecialOrder, 'id' | 'orderId' | 'depositCents' | 'targetCents'>;

const pathOf = ({ pays }: JobCharge): string => `/pos/${pays === 'repair' ? 'repairs' : 'special-orders'}`;

async function jobNow(charge: JobCharge): Promise<KnownJob | undefined> {
  const { data } = await api.get(`${pathOf(charge)}?search=${encodeURIComponent(charge.number)}`);
  return withIds<KnownJob>(listIn(data, 'repairs', 'specialOrders')).find(({ id }) => id === charge.jobId);
}

/** Tells a job of its sale. Anybody on the way may say yes with nothing at all: then the job has to show it. */
async function tell(
  charge: JobCharge,
  [action, sale]: ['deposit' | 'link-order', { orderId: string; depositCents?: number }],
  isDone: (job: KnownJob | undefined) => boolean,
): Promise<void> {
  const headers = { 'Idempotency-Key': `${action}-${sale.orderId}-${charge.jobId}` };
  const { data } = await api.put(`${pathOf(charge)}/${encodeURIComponent(charge.jobId)}/${action}`, sale, { headers });
  if (!isRecord(data) && !isDone(await jobNow(charge))) throw noAnswer();
}

/** A service that refuses hears of the sale with the pickup. */
const link = (charge: JobCharge, orderId: string): Promise<void> =>
  tell(charge, ['link-order', { orderId }], (job) => job?.orderId === orderId).catch((error) => {
    if (!isRefused(error) || isExpiredSession(error)) throw error;
    console.warn('[Verknüpfung] Abgelehnt:', messageOf(error));
  });

/** By then whatever was sent has reached the service, or never will. */
const SURELY_ARRIVED_MS = 90_000;

/** A charge that a sale has paid. */
type PaidCharge = JobCharge & Required<Pick<JobCharge, 'paidBy'>>;

/**
 * Credits a deposit, once: where a try gets no answer, the next one sees whether it is there. With the last one the special
 * order is paid.
 */
async function credit(charge: PaidCharge): Promise<void> {
  const { tried, paidBy } = charge;
  if (tried && serviceNow() - tried.at < SURELY_ARRIVED_MS) throw noAnswer();
  const before = await jobNow(charge);
  const beforeCents = tried?.beforeCents ?? amountOf(before?.depositCents);
  const isCredited = (job: KnownJob | undefined) => amountOf(job?.depositCents) >= beforeCents + paidBy.cents;
  if (!isCredited(before)) {
    const trying = { ...charge, tried: { at: serviceNow(), beforeCents } };
    await jobCharges.change((all) => all.map((each) => (each.productId === charge.productId ? trying : each)));
    await tell(charge, ['deposit', { orderId: paidBy.id, depositCents: paidBy.cents }], isCredited);
  }
  const job = await jobNow(charge);
  if (job && isCovered(job)) await link(charge, paidBy.id);
  const amount = formatFrancs(paidBy.cents);
  if (paidBy.cents > 0) showToast(useLanguageStore.getState().t('so_deposit_booked', { amount }), { long: true });
}

const kindOf = ({ pays, jobId }: JobCharge): string => `${pays} ${jobId}`;

/** Notes what a sale has paid. The rest waits for another one: its line may stand on a parked ticket. */
async function note(order: OrderRecord): Promise<void> {
  const time = soldAt(order);
  const isOpen = ({ at, notIn, paidBy }: JobCharge) => !paidBy && at <= time && !notIn.includes(order.id);
  const open = chargesHere().filter(isOpen);
  if (!open.length) return;
  const lines = await linesOf(order);
  for (const kind of new Set(open.map(kindOf))) {
    const isOfKind = (charge: JobCharge) => isOpen(charge) && kindOf(charge) === kind;
    const { paid, cents } = paidCharges(open.filter(isOfKind), lines);
    const paidBy = { id: order.id, label: orderDisplayNumber(order), cents };
    const isPaid = (charge: JobCharge) => paid.some(({ productId }) => productId === charge.productId);
    if (paid.length)
      void jobCharges.change((charges) =>
        charges.map((charge) => {
          if (!isOfKind(charge)) return charge;
          return isPaid(charge) ? { ...charge, paidBy } : { ...charge, notIn: [...charge.notIn, order.id] };
        }),
      );
  }
}

/** Deposits of which an alert has told that they could not be credited, until it is closed. */
const refused = new Set<string>();
const nameOf = (charge: PaidCharge): string => `${charge.paidBy.id} ${kindOf(charge)}`;

/** Of what is paid by the same sale, deposits need no note any more. The others can go home. */
async function settle(charge: PaidCharge): Promise<void> {
  const isSettled = (each: JobCharge) => kindOf(each) === kindOf(charge) && each.paidBy?.id === charge.paidBy.id;
  await jobCharges.change((charges) =>
    charges.flatMap((each) => {
      if (!isSettled(each)) return each;
      return each.pays === 'deposit' ? [] : { ...each, told: true as const };
    }),
  );
  refused.delete(nameOf(charge));
  for (const listener of listeners) listener();
}

async function tellJob(charge: PaidCharge): Promise<void> {
  try {
    if (charge.pays === 'deposit') await credit(charge);
    // Under warranty nothing was paid: the pickup says so, and names the sale.
    else if (!charge.warranty) await link(charge, charge.paidBy.id);
    await settle(charge);
  } catch (error) {
    if (!isRefused(error) || isExpiredSession(error)) throw error;
    const { t } = useLanguageStore.getState();
    refused.add(nameOf(charge));
    const text = `${t('so_deposit_link_failed')} (${charge.number})`;
    showAlert(t('error'), text, [{ label: 'OK', onPress: () => void settle(charge) }]);
  }
}

/** A deposit that was sent before comes first: another one for the same order would hide whether it is there. */
function nextOf(kind: string): PaidCharge | undefined {
  const isNext = (charge: JobCharge): charge is PaidCharge =>
    kindOf(charge) === kind && !!charge.paidBy && !charge.told && !refused.has(nameOf(charge as PaidCharge));
  const open = chargesHere().filter(isNext);
  return open.find(({ tried }) => tried) ?? open[0];
}

let stopWaiting: Stop = () => {};

async function look(): Promise<void> {
  const isOld = ({ at }: JobCharge) => at < serviceNow() - UNSOLD_MS;
  if ((await jobCharges.read()).some(isOld)) void jobCharges.change((all) => all.filter((charge) => !isOld(charge)));
  for (const order of useOrdersStore.getState().posOrders.toReversed())
    await note(order).catch((error) => console.warn('[Verknüpfung] Verkauf nicht lesbar:', messageOf(error)));
  for (const kind of new Set(chargesHere().map(kindOf))) {
    try {
      for (let next = nextOf(kind); next; next = nextOf(kind)) await tellJob(next);
    } catch (error) {
      console.warn('[Verknüpfung] Verkauf nicht verknüpft:', messageOf(error));
      stopWaiting();
      stopWaiting = after(SURELY_ARRIVED_MS, () => void followJobSales());
    }
  }
}

let looking = Promise.resolve();

/** Tells the jobs that the listed sales have paid, each once. Never fails. */
export function followJobSales(): Promise<void> {
  looking = looking
    .then(look)
    .catch((error) => console.warn('[Verknüpfung] Positionen nicht lesbar:', messageOf(error)));
  return looking;
}

/** Asks for the sales that this register has missed, if something that was charged waits for one. */
export async function findMissedJobSales(): Promise<void> {
  await jobCharges.read().catch(() => {});
  if (chargesHere().every(({ told }) => told)) return;
  await useOrdersStore.getState().fetchPosOrders();
  // A list that is still the same may hold what the service could not be told before.
  await followJobSales();
}
