import { createJobsVisit, type JobsVisit } from '../jobs/jobsVisit.ts';
import type { SpecialOrder } from './specialOrder.ts';

export type SpecialOrdersVisit = JobsVisit<SpecialOrder>;

/** The special orders during one visit of their screen. */
export const createSpecialOrdersVisit = (): SpecialOrdersVisit =>
  createJobsVisit<SpecialOrder>({
    path: '/pos/special-orders',
    listName: 'specialOrders',
    logName: 'Special orders',
    texts: ['specialNumber', 'description'],
  });
