import { createStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import type { Stop } from '../../../platform/clock.ts';
import { showAlert } from '../../../platform/notices.ts';
import { uuid } from '../../../platform/uuid.ts';
import { api } from '../../../service/api.ts';
import { inWords, isSince, once, openWish } from '../../../service/openChoices.ts';
import { showJobFailure } from '../jobErrors.ts';
import type { Job } from '../jobRecord.ts';
import type { JobsVisit } from '../jobsVisit.ts';
import { createCustomerForm } from './customerForm.ts';

interface Options<Item extends Job> {
  visit: JobsVisit<Item>;
  /** Labels of what is missing beside the customer, in the order of the form. */
  missing: () => string[];
  /** What the service gets beside the customer. */
  body: () => object;
  /** Prints the slip for the customer. */
  print: (created: Item) => unknown;
  onClose: () => void;
}

interface IntakeState {
  busy: boolean;
  /** It may be at the service although nobody has said so. Until that is clear it is only sent again as it is. */
  isUnclear: boolean;
}

export type JobIntake = ReturnType<typeof createJobIntake>;

/** One opening of the form in which a repair or special order is taken in. */
export function createJobIntake<Item extends Job>({ visit, missing, body, print, onClose }: Options<Item>) {
  const customer = createCustomerForm();
  const store = createStore<IntakeState>(() => ({ busy: false, isUnclear: false }));
  const about = `${visit.path} ${uuid()}`;
  let isOpen = false;
  let sent: ReturnType<typeof customer.body> | undefined;

  const allMissing = (): string[] => [...customer.missing(), ...missing()];

  function take(created: Item | undefined): void {
    if (created) {
      visit.addFirst(created);
      void print(created);
    } else void visit.load({ silent: true });
    // Who left the form is busy with somebody else, whose number this would not be.
    if (!isOpen) return;
    onClose();
    if (created) visit.show(created);
  }

  return {
    customer,
    store,
    isOpen: () => isOpen,
    isComplete: () => allMissing().length === 0,

    submit: async (): Promise<void> => {
      const { busy, isUnclear } = store.getState();
      if (busy) return;
      const { t } = useLanguageStore.getState();
      const labels = allMissing().map((key) => `• ${t(key)}`);
      if (labels.length) return showAlert(t('error'), [t('intake_missing_fields'), ...labels].join('\n'));
      const taken = isUnclear && sent ? sent : { ...customer.body(), ...body() };
      sent = taken;
      store.setState({ busy: true });
      try {
        const answer = await once<unknown>(about, taken, {
          send: async (headers) => (await inWords(api.post(visit.path, taken, { headers }))).data,
          // Nobody fills in the form for the same customer twice in so short a time.
          look: (wish) =>
            visit.find((job) => job.customerName === taken.customerName && isSince(job.createdAt ?? '', wish)),
        });
        store.setState({ isUnclear: false });
        take(visit.readJobs([answer])[0]);
      } catch (error) {
        store.setState({ isUnclear: !!(await openWish(about)) });
        showJobFailure(error, 'repair_not_available');
        if (!isOpen) void visit.load({ silent: true });
      } finally {
        store.setState({ busy: false });
      }
    },

    cancel: (): void => {
      onClose();
      if (store.getState().isUnclear) void visit.load({ silent: true });
    },
    /** The form is shown; the answer is called when it is no longer. */
    open: (): Stop => {
      isOpen = true;
      const stop = customer.open();
      return () => {
        isOpen = false;
        stop();
      };
    },
  };
}
