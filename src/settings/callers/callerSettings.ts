/*
 * Holds the state and actions behind the caller tab: paired devices at the service, three local
 * monitors and a test lookup. Opening the tab reads the stored switches, asks the network for the
 * register's address, loads the devices for an owner and subscribes to the monitors; the function
 * it returns ends those subscriptions. The toggles set their flag first and then start or stop a
 * monitor, whose progress comes back through the subscriptions. Device actions go to the service,
 * and a 404 on loading or pairing marks the whole feature as unavailable.
 */
import { resolveAndShowCaller } from '../../contacts/callers/callerCard.ts';
import {
  FRITZ_ENABLED_KEY,
  FRITZ_IP_KEY,
  type FritzStatus,
  onFritzStatus,
  startFritzMonitor,
  stopFritzMonitor,
} from '../../contacts/monitors/fritzMonitor.ts';
import {
  onSipStatus,
  SIPMON_ENABLED_KEY,
  type SipStatus,
  startSipMonitor,
  stopSipMonitor,
} from '../../contacts/monitors/sipMonitor.ts';
import {
  getUsbModemState,
  type ModemMonitorState,
  onUsbModemState,
  startUsbModemMonitor,
  stopUsbModemMonitor,
  USBMODEM_ENABLED_KEY,
} from '../../contacts/monitors/usbModemMonitor.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { Stop } from '../../platform/clock.ts';
import { networkState } from '../../platform/network.ts';
import { showAlert } from '../../platform/notices.ts';
import { recordsOf, textOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import type { Slice } from '../slice.ts';
import { tellError } from '../tellError.ts';

/** A phone or a bridge that tells the service who calls. */
export interface CallerDevice {
  id: string;
  /**
   * Empty when the service has none; the views then fall back to other fields.
   */
  name: string;
  /** What kind of device it is. */
  source: string;
  /**
   * Empty when the service sent no time, which the list shows as a dash.
   */
  lastSeenAt: string;
}

export interface CallerSettings {
  /** Whether the service knows such devices; null until it has answered. */
  callerAvailable: boolean | null;
  /**
   * Only devices that are not revoked, as of the last successful load.
   */
  callerDevices: CallerDevice[];
  /** To be typed into a phone; null while none is shown. */
  pairingCode: string | null;
  /**
   * True from the press until the answer; it also keeps a second request from starting.
   */
  pairing: boolean;
  /**
   * Kept just as typed, spaces and half-finished addresses included; it is trimmed and checked
   * only when the monitor is switched on.
   */
  fritzIp: string;
  /**
   * What was asked for, whereas fritzStatus is what the monitor reports. The other two monitors
   * keep the same pair.
   */
  fritzEnabled: boolean;
  fritzStatus: FritzStatus;
  sipEnabled: boolean;
  sipStatus: SipStatus;
  /** The register's own address, for the adapter. */
  ownIp: string;
  usbModemEnabled: boolean;
  usbModemState: ModemMonitorState;
  callerTestNumber: string;
  callerTesting: boolean;

  /** Reads how the monitors are set, and follows how they do until the answer is called. */
  openCallerSettings: () => Stop;
  loadCallerDevices: () => Promise<void>;
  handleCallerPair: () => Promise<void>;
  closePairing: () => void;
  handleCallerDeviceRemove: (device: CallerDevice) => void;
  setFritzIp: (address: string) => void;
  handleFritzToggle: (on: boolean) => void;
  handleSipToggle: (on: boolean) => void;
  handleUsbModemToggle: (on: boolean) => void;
  setCallerTestNumber: (number: string) => void;
  handleCallerTest: () => Promise<void>;
}

const DEVICES = '/pos/caller/devices';
/**
 * Also serves as the sign of an untouched field: openCallerSettings compares fritzIp with it to
 * tell whether somebody has typed.
 */
const USUAL_ROUTER = '192.168.1.1';
const isAddress = (text: string): boolean => /^\d{1,3}(\.\d{1,3}){3}$/.test(text);

/** How the register learns who calls. */
export const callerSettings: Slice<CallerSettings> = (set, get) => ({
  callerAvailable: null,
  callerDevices: [],
  pairingCode: null,
  pairing: false,
  fritzIp: USUAL_ROUTER,
  fritzEnabled: false,
  fritzStatus: 'off',
  sipEnabled: false,
  sipStatus: 'off',
  ownIp: '',
  usbModemEnabled: false,
  usbModemState: getUsbModemState(),
  callerTestNumber: '',
  callerTesting: false,

  openCallerSettings: () => {
    // A failed read is no reason for an alert here; the values already in the store simply stay.
    const ignore = () => {};
    // What somebody typed or switched on before these were read stays.
    Promise.all([storage.get(FRITZ_ENABLED_KEY), storage.get(FRITZ_IP_KEY)]).then(([enabled, address]) => {
      const { fritzEnabled, fritzIp } = get();
      if (enabled !== '1' && (fritzEnabled || fritzIp !== USUAL_ROUTER)) return;
      // An empty or absent address spreads nothing, so fritzIp keeps its present value.
      set({ fritzEnabled: enabled === '1', ...(address && { fritzIp: address }) });
    }, ignore);
    // A stored '1' can only switch on. Any other value changes nothing, so a switch pressed while
    // the read was under way is not undone.
    storage.get(SIPMON_ENABLED_KEY).then((stored) => stored === '1' && set({ sipEnabled: true }), ignore);
    storage.get(USBMODEM_ENABLED_KEY).then((stored) => stored === '1' && set({ usbModemEnabled: true }), ignore);
    networkState().then(({ address = '' }) => {
      if (isAddress(address)) set({ ownIp: address });
    }, ignore);
    // Staff cause no request at all. The call is not awaited, so the tab opens at once and the
    // list follows.
    if (isOwner(useAuthStore.getState().user)) void get().loadCallerDevices();
    const stops = [
      onFritzStatus((fritzStatus) => set({ fritzStatus })),
      onSipStatus((sipStatus) => set({ sipStatus })),
      onUsbModemState((usbModemState) => set({ usbModemState })),
    ];
    // Ends the subscriptions only; the monitors themselves run on after the tab is closed.
    return () => {
      for (const stop of stops) stop();
    };
  },

  loadCallerDevices: async () => {
    try {
      const { data } = await api.get(DEVICES);
      // The answer is outside data, so each field is turned into text: a name of null becomes ''.
      // Revoked devices are dropped first.
      const callerDevices = recordsOf(data)
        .filter(({ revokedAt }) => !revokedAt)
        .map(({ id, name, source, lastSeenAt }) => ({
          id: textOf(id),
          name: textOf(name),
          source: textOf(source),
          lastSeenAt: textOf(lastSeenAt),
        }));
      set({ callerDevices, callerAvailable: true });
    } catch (error) {
      // Other failures leave the list and callerAvailable as they were, since a broken connection
      // says nothing about whether the service knows devices.
      if (statusOf(error) === 404) set({ callerAvailable: false });
    }
  },

  handleCallerPair: async () => {
    if (get().pairing) return;
    // Set before the first await, so that a second call in the same turn already finds it true.
    set({ pairing: true });
    try {
      const { data } = await api.post<{ code?: unknown } | null>(`${DEVICES}/pair`);
      // An answer without a code counts as a failure too; otherwise the dialog would have nothing
      // to show.
      if (data?.code) set({ pairingCode: textOf(data.code) });
      else tellError('caller_pair_failed');
    } catch (error) {
      const isMissing = statusOf(error) === 404;
      if (isMissing) set({ callerAvailable: false });
      // A 404 has its own wording, so the error is not passed along; for other failures it goes
      // with the message.
      tellError(isMissing ? 'caller_not_available' : 'caller_pair_failed', isMissing ? undefined : error);
    } finally {
      set({ pairing: false });
    }
  },
  closePairing: () => set({ pairingCode: null }),

  handleCallerDeviceRemove: ({ id, name }) => {
    const { t } = useLanguageStore.getState();
    // After a failure too: the phone may be gone all the same.
    const remove = () =>
      api
        .delete(`${DEVICES}/${encodeURIComponent(id)}`)
        .catch((error) => tellError('error', error))
        .then(() => get().loadCallerDevices());
    showAlert(t('caller_device_remove'), `${name || id}\n\n${t('caller_device_remove_confirm')}`, [
      { label: t('cancel'), kind: 'cancel' },
      { label: t('caller_device_remove'), kind: 'destructive', onPress: () => void remove() },
    ]);
  },

  setFritzIp: (fritzIp) => set({ fritzIp }),
  handleFritzToggle: (on) => {
    const address = get().fritzIp.trim();
    set({ fritzEnabled: on && isAddress(address) });
    if (!on) stopFritzMonitor();
    else if (isAddress(address)) startFritzMonitor(address);
    else tellError('fritz_ip_invalid');
  },
  handleSipToggle: (on) => {
    set({ sipEnabled: on });
    if (on) startSipMonitor();
    else stopSipMonitor();
  },
  handleUsbModemToggle: (on) => {
    set({ usbModemEnabled: on });
    if (on) startUsbModemMonitor();
    else stopUsbModemMonitor();
  },

  setCallerTestNumber: (callerTestNumber) => set({ callerTestNumber }),
  handleCallerTest: async () => {
    const { callerTestNumber, callerTesting } = get();
    // The text field calls this on Enter even while the button is disabled, so blank numbers and a
    // running test are stopped here.
    if (!callerTestNumber.trim() || callerTesting) return;
    set({ callerTesting: true });
    const isAnswered = await resolveAndShowCaller(callerTestNumber.trim());
    set({ callerTesting: false });
    if (!isAnswered) tellError('caller_resolve_failed');
  },
});
