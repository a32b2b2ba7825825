// What the owner switches for the whole location, at the register or in the panel.
import type { FastifyInstance } from 'fastify';
import { location } from './location.ts';
import { ownerOnly } from './ownerPanel.ts';
import { Refusal } from './requests/refusal.ts';
import type { Shop } from './shop.ts';

/**
 * Its type also says what change accepts below. A switch added here reaches the registers'
 * features only if showInFeatures copies it too.
 */
export const locationSwitches = {
  isOnline: true,
  allowDineIn: true,
  allowPickup: true,
  allowDelivery: true,
  allowShipping: false,
  reservationEnabled: true,
  coursesEnabled: true,
  vPointsAccept: true,
};

/**
 * The settings route shows these and the fulfillment route sets them. A name added here becomes a
 * required field in the body of the latter.
 */
const CHANNELS = ['allowDineIn', 'allowPickup', 'allowDelivery', 'allowShipping', 'reservationEnabled'] as const;

type Body = Readonly<Record<string, unknown>> | undefined;

/**
 * Takes nothing but a real boolean: the text "true", the number 1, a missing field and a missing
 * body all end in a 400 that names the field.
 */
const yesOrNo = (body: Body, field: string): boolean => {
  const value = body?.[field];
  if (typeof value !== 'boolean') throw new Refusal(400, 'invalid_request', { field });
  return value;
};

export function serveLocationSwitches(app: FastifyInstance, shop: Shop): void {
  const settingsPath = `/owner/locations/${location.id}`;
  // Two of the four go by another name there: allowDelivery as offersDelivery, and
  // reservationEnabled as reservation.
  const showInFeatures = () => {
    const { coursesEnabled, vPointsAccept, allowDelivery, reservationEnabled } = shop.switches;
    Object.assign(shop.features, {
      coursesEnabled,
      vPointsAccept,
      offersDelivery: allowDelivery,
      reservation: reservationEnabled,
    });
  };
  // The features are brought up to date before the event goes out, so that a listener who reads
  // them finds the new state. The event also goes out when a switch is set to the value it already
  // had.
  const change = (changes: Partial<typeof locationSwitches>) => {
    Object.assign(shop.switches, changes);
    showInFeatures();
    shop.events.emit('features:updated');
    return { success: true };
  };
  // Once at the start, so that the features agree with the switches before anybody changes one.
  showInFeatures();

  app.get('/owner/restaurant-status', () => ({ isOnline: shop.switches.isOnline }));
  app.get(`${settingsPath}/settings`, () =>
    Object.fromEntries(CHANNELS.map((channel) => [channel, shop.switches[channel]])),
  );
  app.put<{ Body: Body }>('/owner/restaurant/online-status', ({ staff, body }) => {
    ownerOnly(staff);
    return change({ isOnline: yesOrNo(body, 'isOnline') });
  });
  app.put<{ Body: Body }>(`${settingsPath}/fulfillment-settings`, ({ staff, body }) => {
    ownerOnly(staff);
    // Each channel is checked before change runs, so a body with one missing or wrong field
    // changes none of them.
    return change(Object.fromEntries(CHANNELS.map((channel) => [channel, yesOrNo(body, channel)])));
  });
  app.put<{ Body: Body }>('/pos/settings/courses', ({ staff, body }) => {
    ownerOnly(staff);
    return change({ coursesEnabled: yesOrNo(body, 'coursesEnabled') });
  });
  app.put<{ Body: Body }>('/pos/settings/vpoints', ({ staff, body }) => {
    ownerOnly(staff);
    return change({ vPointsAccept: yesOrNo(body, 'accept') });
  });
}
