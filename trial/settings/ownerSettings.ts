import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

type Settings = ReturnType<ReturnType<Till['register']['createSettingsStore']>['getState']>;

const soundsAtFirst = { enabled: true, volume: 'high', vibration: true };

/** What the owner changes, by the name of what it changes in `stateOf`. Switches that wait take no press. */
const changes: Record<string, (settings: Settings, world: World) => unknown> = {
  isOnline: ({ handleToggleOnline }) => handleToggleOnline(),
  coursesEnabled: ({ handleToggleCourses }) => handleToggleCourses(),
  allowPickup: ({ fulfillment, handleToggleFulfillment }) =>
    handleToggleFulfillment('allowPickup', !fulfillment.allowPickup),
  allowDelivery: ({ fulfillment, handleToggleFulfillment }) =>
    handleToggleFulfillment('allowDelivery', !fulfillment.allowDelivery),
  vPointsAccept: ({ handleToggleVPoints, pointsUnread }, world) =>
    pointsUnread || handleToggleVPoints(world.chance(0.5)),
  bonHeader: ({ editReceipt, handleGlobalSave }, world) => {
    editReceipt({ bonHeader: `Gruss ${world.between(1, 99)}` });
    return handleGlobalSave();
  },
  inactivityLockSec: ({ handleAutolockToggle, handleReceiptSave }, world) => {
    handleAutolockToggle(world.chance(0.5));
    return handleReceiptSave();
  },
  volume: ({ saveSoundSettings }) => saveSoundSettings({ volume: 'medium' }),
  enabled: ({ saveSoundSettings }) => saveSoundSettings({ enabled: true }),
  posViewMode: ({ changeDevice }) => changeDevice({ posViewMode: 'squares' }),
};
const names = Object.keys(changes);

type Typed = 'worldlineIp' | 'sumUpMerchantCode' | 'pass';
const typedFields: Typed[] = ['worldlineIp', 'sumUpMerchantCode', 'pass'];

/** All that service and device hold, by name. */
const stateOf = ({ shop, disk }: Till): Record<string, unknown> => ({
  ...shop.switches,
  ...shop.receiptSettings,
  ...soundsAtFirst,
  ...JSON.parse(disk.get('pos_sound_settings') ?? '{}'),
  posViewMode: disk.get('pos_view_mode') ?? 'grid',
});

/**
 * The owner flips switches and types, leaves and comes back. Whatever gets lost on the way: what nobody touched is as
 * before, and the screen shows how things stand.
 */
export function ownerSettings(world: World): Story {
  const touched = names.filter(() => world.chance(0.4));
  const visits = several(world, 1, 5, () => ({ isOver: false }));
  let before: Record<string, unknown> | undefined;
  /** What each field of the terminals may hold: the last text that was saved for sure, and those tried since. */
  const typed = Object.fromEntries(typedFields.map((field) => [field, ['']])) as Record<Typed, string[]>;

  /** All fields are written, whichever was edited. */
  async function typeTerminal({ editTerminals, editRecycler, saveLocalTerminals }: Settings): Promise<void> {
    const field = typedFields[world.between(0, typedFields.length - 1)] ?? 'pass';
    const text = String(world.between(1, 9999));
    typed[field].push(text);
    if (field === 'pass') editRecycler({ pass: text });
    else editTerminals({ [field]: text });
    if (await saveLocalTerminals(true)) typed[field].splice(0, typed[field].lastIndexOf(text));
  }

  async function signInOwner({ register, signedIn }: Till): Promise<void> {
    await signedIn();
    while (register.useAuthStore.getState().user?.role !== 'RESTAURANT_OWNER') {
      await register.useAuthStore.getState().logout();
      await signedIn();
    }
  }

  /** Opens the screen; the answer is settled when all of it was read, or could not be. */
  function open({ register }: Till) {
    const settings = register.createSettingsStore().getState;
    const { loadDeviceSettings, loadSounds, fetchReceiptSettings, fetchBusinessSettings } = settings();
    settings().loadTerminals();
    const loading = [loadDeviceSettings(), loadSounds(), fetchReceiptSettings(), fetchBusinessSettings()];
    return { settings, loaded: Promise.all(loading) };
  }

  const isHeld = ({ businessLoading, unreadBusiness, unclearBusiness }: Settings) =>
    businessLoading || unreadBusiness.length + unclearBusiness.length > 0;

  return {
    async live(till) {
      before ??= structuredClone(stateOf(till));
      for (const visit of visits) {
        if (visit.isOver) continue;
        await signInOwner(till);
        const { settings, loaded } = open(till);
        if (world.chance(0.7)) await loaded;
        if (world.chance(0.5)) await typeTerminal(settings());
        for (const name of several(world, 1, 5, () => touched[world.between(0, touched.length - 1)])) {
          if (!name || (name in till.shop.switches && isHeld(settings()))) continue;
          const changing = changes[name]?.(settings(), world);
          if (world.chance(0.6)) await changing;
          await till.pause(0, 20_000);
          till.register.useNoticeStore.setState({ alerts: [] });
        }
        visit.isOver = true;
      }
    },

    async endDay(till) {
      await signInOwner(till);
      const { settings, loaded } = open(till);
      await loaded;
      const { fulfillment, businessOnline, receiptSettings, sounds, posViewMode } = settings();
      const { coursesEnabled, vPointsAccept } = till.register.useFeaturesStore.getState().features;
      const shown: Record<string, unknown> = {
        ...{ ...receiptSettings, ...fulfillment, ...sounds },
        ...{ isOnline: businessOnline, coursesEnabled, vPointsAccept, posViewMode },
      };
      const now = stateOf(till);
      for (const name of names)
        if (shown[name] !== now[name]) throw new Error(`${name} is ${now[name]} and shows ${shown[name]}.`);
      // Whatever it answers, it has read them all.
      await settings().saveLocalTerminals(true);
      const fields = { ...settings().terminals, ...settings().recycler };
      for (const field of typedFields)
        if (!typed[field].includes(fields[field]))
          throw new Error(`${field} is "${fields[field]}" after ${typed[field]} was typed.`);
    },

    check(till) {
      const now = stateOf(till);
      for (const name of Object.keys(before ?? {}))
        if (!touched.includes(name) && JSON.stringify(now[name]) !== JSON.stringify(before?.[name]))
          throw new Error(`Nobody touched ${name}, and it went from ${before?.[name]} to ${now[name]}.`);
    },
  };
}
