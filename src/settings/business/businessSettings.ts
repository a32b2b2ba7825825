import { fieldsOf, isRecord } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { isOutcomeOpen } from '../../service/openChoices.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { areFeaturesKnown, useFeaturesStore } from '../../shop/featuresStore.ts';
import { inTurn } from '../inTurn.ts';
import type { Slice } from '../slice.ts';
import { tellError } from '../tellError.ts';

const ORDER_CHANNELS = ['allowDineIn', 'allowPickup', 'allowDelivery', 'allowShipping'] as const;

/** How guests may order, and whether they may reserve. */
export type FulfillmentSettings = Record<(typeof ORDER_CHANNELS)[number] | 'reservationEnabled', boolean>;

/** What the service is asked for and told by itself. */
export type BusinessPart = 'online' | 'channels' | 'courses';

/** What the owner switches for the whole location. Each change goes to the service at once. */
export interface BusinessSettings {
  /** The first look at the service has not ended. */
  businessLoading: boolean;
  /** Nobody knows how these stand: their switches wait until they have been read. */
  unreadBusiness: readonly BusinessPart[];
  /** The answer to a change got lost, and the service is being asked how these stand. */
  unclearBusiness: readonly BusinessPart[];
  businessOnline: boolean;
  fulfillment: FulfillmentSettings;
  coursesOn: boolean;
  /** Reads everything at first, and later what could not be read. */
  fetchBusinessSettings: () => Promise<void>;
  handleToggleOnline: () => Promise<void>;
  handleToggleFulfillment: (field: keyof FulfillmentSettings, value: boolean) => Promise<void>;
  handleToggleCourses: () => Promise<void>;
}

/** Whether the switches of a part have to wait. */
export const isBusinessHeld =
  (part: BusinessPart) =>
  ({ unreadBusiness, unclearBusiness }: BusinessSettings): boolean =>
    unreadBusiness.includes(part) || unclearBusiness.includes(part);

const pathOf = (locationId: string): string => `/owner/locations/${encodeURIComponent(locationId)}`;
const ownLocation = () => useAuthStore.getState().user?.locationId;

async function readFulfillment(locationId: string): Promise<FulfillmentSettings> {
  const { data } = await api.get(`${pathOf(locationId)}/settings`);
  if (!isRecord(data)) throw new Error('no record');
  return {
    allowDineIn: !!data.allowDineIn,
    allowPickup: !!data.allowPickup,
    allowDelivery: !!data.allowDelivery,
    allowShipping: !!data.allowShipping,
    reservationEnabled: !!data.reservationEnabled,
  };
}

export const businessSettings: Slice<BusinessSettings> = (set, get) => {
  const readers: Record<BusinessPart, () => Promise<void>> = {
    online: async () => {
      const { isOnline } = fieldsOf((await api.get('/owner/restaurant-status')).data);
      if (typeof isOnline === 'boolean') set({ businessOnline: isOnline });
    },
    channels: async () => {
      const locationId = ownLocation();
      if (locationId) set({ fulfillment: await readFulfillment(locationId) });
    },
    courses: async () => {
      await useFeaturesStore.getState().load();
      const { ok, features } = useFeaturesStore.getState();
      if (!ok) throw new Error('no features');
      set({ coursesOn: features.coursesEnabled });
    },
  };

  const without = (parts: readonly BusinessPart[], part: BusinessPart) => parts.filter((each) => each !== part);
  const read = async (part: BusinessPart): Promise<void> => {
    const isRead = await readers[part]().then(
      () => true,
      () => false,
    );
    const others = without(get().unreadBusiness, part);
    set({ unreadBusiness: isRead ? others : [...others, part], unclearBusiness: without(get().unclearBusiness, part) });
  };

  const changeInTurn = (part: BusinessPart, change: () => Promise<void>): Promise<void> =>
    inTurn(part, change).catch((error) => tellError('error', error));

  interface Change {
    part: BusinessPart;
    path: string;
    body: object;
    /** What the screen shows once the service has said yes. */
    confirmed: Partial<BusinessSettings>;
    holds: () => boolean;
  }
  /** Where the answer gets lost, nobody knows whether the change holds: the service is asked how things stand. */
  const send = async ({ part, path, body, confirmed, holds }: Change): Promise<void> => {
    try {
      await api.put(path, body);
      set(confirmed);
    } catch (error) {
      if (!isOutcomeOpen(error)) throw error;
      set({ unclearBusiness: [...get().unclearBusiness, part] });
      await read(part);
      if (get().unreadBusiness.includes(part) || !holds()) throw error;
    }
  };

  return {
    businessLoading: true,
    unreadBusiness: [],
    unclearBusiness: [],
    businessOnline: true,
    fulfillment: {
      allowDineIn: false,
      allowPickup: true,
      allowDelivery: false,
      allowShipping: false,
      reservationEnabled: false,
    },
    coursesOn: useFeaturesStore.getState().features.coursesEnabled,

    fetchBusinessSettings: async () => {
      const { businessLoading, unreadBusiness } = get();
      const first: BusinessPart[] = ['online', 'channels'];
      if (!areFeaturesKnown(useFeaturesStore.getState())) first.push('courses');
      const parts = businessLoading ? first : unreadBusiness;
      if (ownLocation()) await Promise.all(parts.map((part) => inTurn(part, () => read(part))));
      set({ businessLoading: false });
    },

    handleToggleOnline: () => {
      const isOnline = !get().businessOnline;
      return changeInTurn('online', () =>
        send({
          part: 'online',
          path: '/owner/restaurant/online-status',
          body: { isOnline },
          confirmed: { businessOnline: isOnline },
          holds: () => get().businessOnline === isOnline,
        }),
      );
    },

    handleToggleFulfillment: (field, value) =>
      changeInTurn('channels', async () => {
        const locationId = ownLocation();
        if (!locationId) return;
        // All of them go out: what somebody has changed elsewhere meanwhile must go out as it is.
        const now = await readFulfillment(locationId);
        const wanted = { ...now, [field]: value };
        if (!ORDER_CHANNELS.some((channel) => wanted[channel])) {
          set({ fulfillment: now });
          return tellError('at_least_one_fulfillment');
        }
        await send({
          part: 'channels',
          path: `${pathOf(locationId)}/fulfillment-settings`,
          body: wanted,
          confirmed: { fulfillment: wanted },
          holds: () => get().fulfillment[field] === value,
        });
      }),

    handleToggleCourses: () => {
      const coursesEnabled = !get().coursesOn;
      return changeInTurn('courses', async () => {
        await send({
          part: 'courses',
          path: '/pos/settings/courses',
          body: { coursesEnabled },
          confirmed: { coursesOn: coursesEnabled },
          holds: () => get().coursesOn === coursesEnabled,
        });
        // The selling screen offers courses by these.
        void useFeaturesStore.getState().load();
      });
    },
  };
};
