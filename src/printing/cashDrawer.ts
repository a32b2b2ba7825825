import { useLanguageStore } from '../i18n/languageStore.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { type IminPrinterModule, iminPrinter } from '../platform/modules/iminPrinter.ts';
import { storage } from '../platform/storage.ts';
import { uuid } from '../platform/uuid.ts';
import { api } from '../service/api.ts';
import { statusOf } from '../service/apiFailure.ts';
import { isQueuedOffline } from '../service/queue/queueableWrites.ts';
import { serviceNow } from '../service/serviceClock.ts';
import { ESCPOSBuilder } from './escposBuilder.ts';
import { type PrinterConfig, usePrinterStore } from './printerStore.ts';
import { PrinterTrouble } from './printerTrouble.ts';
import { type BuiltinPrinter, getBuiltinPrinter } from './transports/builtinPrinter.ts';
import { printRaw } from './transports/printRaw.ts';

export interface DrawerChannel {
  channel: 'imin_mainboard' | 'imin_print_service' | 'builtin_printer' | 'escpos_printer';
  /** "sent": the pulse was handed over. No drawer tells whether it really opened. */
  state: 'sent' | 'failed' | 'unavailable';
  detail?: string;
  /** What the printer itself says that is wrong. */
  trouble?: PrinterTrouble;
}

export interface DrawerResult {
  opened: boolean;
  /** In the order tried. */
  channels: DrawerChannel[];
  /** Empty when opened. */
  reason: string;
}

export interface DrawerWays {
  imin?: IminPrinterModule;
  getBuiltin: () => Promise<BuiltinPrinter | undefined>;
  target?: PrinterConfig | null;
  /** Sends the pulse as a print job. */
  sendKick: (printer: PrinterConfig) => Promise<void>;
}

const errorText = (error: unknown): string => messageOf(error) || 'unbekannter Fehler';

async function pulse(
  channel: DrawerChannel['channel'],
  detail: string,
  send: () => Promise<unknown>,
): Promise<DrawerChannel> {
  try {
    await send();
    return { channel, state: 'sent', detail };
  } catch (error) {
    const trouble = error instanceof PrinterTrouble ? { trouble: error } : {};
    return { channel, state: 'failed', detail: errorText(error), ...trouble };
  }
}

async function pulseCashBox(imin: IminPrinterModule): Promise<DrawerChannel[]> {
  const state = (answered?: string) => (answered === 'sent' || answered === 'failed' ? answered : 'unavailable');
  try {
    const answer = (await imin.openCashBox?.()) ?? {};
    return [
      { channel: 'imin_mainboard', state: state(answer.mainboard), detail: answer.mainboardDetail },
      { channel: 'imin_print_service', state: state(answer.printService), detail: answer.printServiceDetail },
    ];
  } catch (error) {
    return [{ channel: 'imin_mainboard', state: 'failed', detail: errorText(error) }];
  }
}

/** Pulses every way to a drawer that there is, one after the other. Never fails: each way's failure is an outcome. */
export async function openDrawerAllChannels({ imin, getBuiltin, target, sendKick }: DrawerWays): Promise<DrawerResult> {
  const cashBox = imin?.openCashBox ? imin : undefined;
  const channels = cashBox ? await pulseCashBox(cashBox) : [];
  if (target?.type === 'sunmi') {
    const builtin = await getBuiltin().catch(() => undefined);
    if (!builtin) {
      if (!cashBox)
        channels.push({ channel: 'builtin_printer', state: 'unavailable', detail: 'kein eingebauter Drucker' });
    } else if (builtin !== cashBox) {
      channels.push(
        builtin.openDrawer
          ? await pulse('builtin_printer', 'openDrawer', async () => builtin.openDrawer?.())
          : await pulse('builtin_printer', 'ESC p', () => sendKick(target)),
      );
    }
  } else if (target) {
    channels.push(await pulse('escpos_printer', 'ESC p', () => sendKick(target)));
  }
  const opened = channels.some(({ state }) => state === 'sent');
  const reason = opened
    ? ''
    : channels.map(({ channel, state, detail }) => `${channel}: ${detail || state}`).join('; ');
  return { opened, channels, reason };
}

/** A drawer opens with the pulse, long before its printer counts as done. */
const sendKick = (printer: PrinterConfig): Promise<void> =>
  new Promise((resolve, reject) => {
    printRaw(printer, new ESCPOSBuilder().init().openDrawer().toBuffer(), resolve).then(resolve, reject);
  });

/** Opens the drawer at this printer, else at the receipt printer, and at the register itself. */
export async function openCashDrawerAllChannels(printer?: PrinterConfig | null): Promise<DrawerResult> {
  const result = await openDrawerAllChannels({
    imin: iminPrinter.get(),
    getBuiltin: getBuiltinPrinter,
    target: printer ?? usePrinterStore.getState().getReceiptPrinter(),
    sendKick,
  });
  if (!result.opened)
    console.warn(
      '[PrinterManager] cash drawer: kein Weg hat den Impuls angenommen —',
      result.reason || 'kein Drucker, kein iMin',
    );
  return result;
}

/** Fails with a text for the cashier when no way took the pulse. */
export async function openCashDrawer(printer?: PrinterConfig | null): Promise<void> {
  const { opened, channels, reason } = await openCashDrawerAllChannels(printer);
  if (opened) return;
  const trouble = channels.find((channel) => channel.trouble)?.trouble;
  throw trouble ?? new Error(channels.length === 0 ? useLanguageStore.getState().t('no_printer') : reason);
}

/** Whether the drawer opens after a sale, by storage key. */
const afterSale = new Map<string, boolean>();

const afterSaleKey = (locationId?: string | null): string => `pos_drawer_after_sale_v1:${locationId || 'default'}`;

/** Keeps a location's choice on this device, so that it holds without the service too. */
export function rememberDrawerSetting(locationId: string | null | undefined, open: boolean): void {
  const key = afterSaleKey(locationId);
  afterSale.set(key, open);
  storage.set(key, open ? '1' : '0').catch(() => {});
}

/** Whether the drawer opens after a sale. Without any answer it stays closed, and the next sale asks again. */
export async function resolveDrawerSetting(
  locationId: string | null | undefined,
  fetch: () => Promise<boolean | null | undefined>,
): Promise<boolean> {
  const key = afterSaleKey(locationId);
  const known = afterSale.get(key);
  if (known !== undefined) return known;
  const stored = await storage.get(key).catch(() => null);
  if (stored === '1' || stored === '0') {
    afterSale.set(key, stored === '1');
    return stored === '1';
  }
  const answer = await fetch().catch(() => undefined);
  if (typeof answer !== 'boolean') return false;
  rememberDrawerSetting(locationId, answer);
  return answer;
}

/** Tells the service that somebody opened the drawer by hand; without network it is told later. */
export async function reportDrawerOpened(): Promise<'logged' | 'queued' | 'failed'> {
  const record = { clientId: uuid(), openedAt: new Date(serviceNow()).toISOString(), source: 'actions_menu' };
  try {
    const { data } = await api.post('/pos/hardware/drawer-opened', record);
    return isQueuedOffline(data) ? 'queued' : 'logged';
  } catch (error) {
    console.warn('[POS] Schublade-Protokoll fehlgeschlagen:', statusOf(error) ?? errorText(error));
    return 'failed';
  }
}
