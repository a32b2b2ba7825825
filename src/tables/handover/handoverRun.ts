import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every, now } from '../../platform/clock.ts';
import { textOf } from '../../platform/outsideData.ts';
import { uuid } from '../../platform/uuid.ts';
import { api } from '../../service/api.ts';
import { isSilence } from '../../service/apiFailure.ts';
import { answerOrFound, once } from '../../service/openChoices.ts';
import { onKdsChanged } from '../../service/realtime.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { currentLocation, readStaff, type StaffMember, useAuthStore } from '../../session/authStore.ts';
import {
  claimHandoverCode,
  createHandoverCode,
  fetchMyOpenTables,
  type HandoverCode,
  type HandoverOrder,
  handOverTables,
  handoverErrorKey,
  UNSUPPORTED,
} from './handoverService.ts';

export const HANDOVER_PIN_LENGTH = 4;
export const HANDOVER_CODE_LENGTH = 6;
/** No code is shown as valid for longer. */
export const HANDOVER_CODE_MAX_MS = 900_000;

export type HandoverColleague = StaffMember;

export type HandoverStep = 'menu' | 'tables' | 'colleague' | 'pin' | 'code' | 'claim' | 'done';

export interface HandoverState {
  step: HandoverStep;
  /** What the chosen tables are for: a colleague here, or a code for one elsewhere. */
  mode: 'colleague' | 'code';
  busy: boolean;
  /** The key of what went wrong. */
  error: string | null;
  /** The service knows no hand-over. */
  unsupported: boolean;
  /** Null until the service has answered once. */
  orders: HandoverOrder[] | null;
  selected: readonly string[];
  colleagues: HandoverColleague[];
  colleague: HandoverColleague | null;
  code: HandoverCode | null;
  /** Of the code. */
  remainingMs: number;
  claimCode: string;
  done: string;
  /** More to say of what was done. */
  doneHint?: string;
}

const first: HandoverState = {
  step: 'menu',
  mode: 'colleague',
  busy: false,
  error: null,
  unsupported: false,
  orders: null,
  selected: [],
  colleagues: [],
  colleague: null,
  code: null,
  remainingMs: 0,
  claimCode: '',
  done: '',
};

const BACK: Partial<Record<HandoverStep, HandoverStep>> = {
  tables: 'menu',
  colleague: 'tables',
  pin: 'colleague',
  code: 'tables',
  claim: 'menu',
};

interface Options {
  /** Chosen as soon as the tables are known. */
  preselected: readonly string[];
  /** Tables have changed hands, perhaps after the dialog was closed. */
  onChanged: () => void;
}

export type HandoverRun = ReturnType<typeof createHandoverRun>;

/** One opening of the dialog in which tables change hands. */
export function createHandoverRun({ preselected, onChanged }: Options) {
  const store = createStore<HandoverState>(() => first);
  const { getState } = store;
  let isShown = true;
  let isSending = false;
  let expiresAt = 0;
  const run = uuid();
  /** The orders that the shown code was made for. */
  let codeOrderIds: readonly string[] = [];

  const set = (change: Partial<HandoverState>) => {
    if (isShown) store.setState(change);
  };
  const fail = (error: unknown) => {
    const key = handoverErrorKey(error);
    set({ error: key, ...(key === UNSUPPORTED && { unsupported: true }) });
  };
  const texts = () => useLanguageStore.getState().t;

  /** Nothing where all are chosen: then the service takes what was opened since as well. */
  const chosenIds = (): readonly string[] | undefined => {
    const { orders, selected } = getState();
    return selected.length === orders?.length ? undefined : selected;
  };

  async function load(work: () => Promise<void>): Promise<void> {
    set({ busy: true, error: null });
    await work();
    set({ busy: false });
  }
  /** One at a time, whatever is tapped meanwhile. */
  async function send(work: () => Promise<void>): Promise<void> {
    if (isSending) return;
    isSending = true;
    await load(() => work().catch(fail));
    isSending = false;
  }

  const loadMine = () =>
    load(async () => {
      const before = getState().selected;
      try {
        const { orders } = await fetchMyOpenTables();
        const { selected } = getState();
        const isChosen = selected !== before;
        const known = (isChosen ? selected : preselected).filter((id) => orders.some((order) => order.id === id));
        set({ orders, selected: isChosen || known.length ? known : orders.map(({ id }) => id) });
      } catch (error) {
        set({ orders: [], selected: [] });
        fail(error);
      }
    });

  const loadColleagues = () =>
    load(async () => {
      try {
        const { data } = await api.get(`/pos/staff?locationId=${encodeURIComponent(currentLocation() ?? '')}`);
        const me = useAuthStore.getState().user?.id;
        const colleagues = readStaff(data)
          .filter(({ id }) => id !== me)
          .map((member) => ({ ...member, name: textOf(member.name) }));
        set({ colleagues });
      } catch (error) {
        const key = isSilence(error) ? 'handover_err_network' : 'handover_err_generic';
        set({ colleagues: [], error: key });
      }
    });

  const count = () => set({ remainingMs: Math.max(0, expiresAt - now()) });

  const requestCode = () =>
    send(async () => {
      const { selected } = getState();
      const code = await createHandoverCode(chosenIds());
      const left = Date.parse(code.expiresAt) - serviceNow();
      expiresAt = now() + (left > 0 ? Math.min(left, HANDOVER_CODE_MAX_MS) : HANDOVER_CODE_MAX_MS);
      codeOrderIds = selected;
      set({ code, step: 'code' });
      count();
    });

  return {
    store,
    loadMine,
    loadColleagues,
    requestCode,
    begin: (mode: HandoverState['mode']) => {
      set({ mode, step: 'tables' });
      void loadMine();
    },
    beginClaim: () => set({ step: 'claim', claimCode: '', error: null }),
    back: () => set({ step: BACK[getState().step] ?? 'menu', error: null }),
    toggle: (id: string) => {
      const { selected } = getState();
      set({ selected: selected.includes(id) ? selected.filter((each) => each !== id) : [...selected, id] });
    },
    select: (selected: readonly string[]) => set({ selected }),
    /** The tables are chosen. */
    next: () => {
      if (getState().mode === 'code') return void requestCode();
      set({ step: 'colleague' });
      void loadColleagues();
    },
    choose: (colleague: HandoverColleague) => set({ colleague, step: 'pin', error: null }),
    forgetError: () => set({ error: null }),
    submitPin: (pin: string) =>
      send(async () => {
        const { colleague, selected } = getState();
        if (!colleague) return;
        const look = async () => {
          const { orders } = await fetchMyOpenTables();
          const isDone = !orders.some(({ id }) => selected.includes(id));
          return isDone ? { moved: selected.length, toUserName: '', orders: [] } : null;
        };
        const send = (headers: Record<string, string>) => handOverTables(colleague.id, pin, chosenIds(), headers);
        const given = once(`hand over ${run}`, [colleague.id, selected], { send, look });
        const { moved, toUserName } = await answerOrFound(given, look);
        onChanged();
        const name = toUserName || colleague.name;
        const t = texts();
        // The colleague has typed a PIN, as when signing in: the next sale would go on the wrong account.
        const me = useAuthStore.getState().user?.name;
        const doneHint = me && t('handover_still_signed_in', { name: me });
        set({ done: t('handover_success', { n: moved, name }), ...(doneHint && { doneHint }), step: 'done' });
      }),
    typeCode: (typed: string) => {
      const claimCode = typed.replace(/\D/g, '').slice(0, HANDOVER_CODE_LENGTH);
      set({ claimCode, ...(claimCode && { error: null }) });
    },
    submitClaim: () =>
      send(async () => {
        const { claimCode } = getState();
        if (claimCode.length !== HANDOVER_CODE_LENGTH) return;
        const idsOfMine = async () => (await fetchMyOpenTables()).orders.map(({ id }) => id);
        const claimed = once(`claim ${run}`, claimCode, {
          noted: await idsOfMine(),
          // A code is good for one time.
          asksFirst: true,
          send: (headers) => claimHandoverCode(claimCode, headers),
          look: async ({ noted }) => {
            const orders = (await idsOfMine()).filter((id) => !(noted as string[]).includes(id));
            return orders.length ? { moved: orders.length, toUserName: '', orders } : null;
          },
        });
        const { moved, fromUserName } = await claimed.finally(() => set({ claimCode: '' }));
        onChanged();
        const t = texts();
        const name = fromUserName ?? t('table_bound_unknown_staff');
        set({ done: t('handover_claim_success', { n: moved, name }), step: 'done' });
      }),
    /** While the code shows: counts down, and hears when somebody has taken the tables over. */
    followCode: (): (() => void) => {
      count();
      const stops = [
        every(1000, count),
        onKdsChanged(({ reason, orderIds }) => {
          const moved = Array.isArray(orderIds) ? orderIds : [];
          if (reason !== 'handover' || !codeOrderIds.some((id) => moved.includes(id))) return;
          set({ done: texts()('handover_code_claimed'), step: 'done' });
          onChanged();
        }),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
    open: (): (() => void) => {
      isShown = true;
      return () => {
        isShown = false;
      };
    },
  };
}
