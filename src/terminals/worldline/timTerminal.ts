import {
  type TimArchivedLogFile,
  type TimConnectOptions,
  type TimLogFile,
  type TimStatus,
  type TimTransaction,
  type WorldlineTimModule,
  worldlineTim,
} from '../../platform/modules/worldlineTim.ts';
import { storage } from '../../platform/storage.ts';

/*
 * Worldline terminals, through the kit of their maker. Without it, what moves money or changes the terminal fails, and
 * what only asks answers that there is nothing.
 */

export const TIM_DEFAULT_PORT = 7784;

export const isTimAvailable = (): boolean => worldlineTim.get() !== undefined;

async function needed(): Promise<WorldlineTimModule> {
  const kit = worldlineTim.get();
  if (!kit) throw new Error('WorldlineTimModule native bridge not available');
  return kit;
}

/** A stored or served port, as number or text. */
export const timPortOf = (port: unknown): number => {
  const number = Number.parseInt(String(port ?? ''), 10);
  return number > 0 ? number : TIM_DEFAULT_PORT;
};

/** The terminal whose address this device keeps. */
export async function storedTimAddress(): Promise<{ terminalIp: string; terminalPort: number } | null> {
  const terminalIp = (await storage.get('wordline_terminal_ip'))?.trim();
  return terminalIp ? { terminalIp, terminalPort: timPortOf(await storage.get('wordline_terminal_port')) } : null;
}

export const timConnect = async (
  ip: string,
  port = TIM_DEFAULT_PORT,
  options: TimConnectOptions = {},
): Promise<unknown> => (await needed()).connect(ip, port, options);

export const timPurchase = async (amountCents: number, currency = 'CHF', tipCents = 0): Promise<TimTransaction> =>
  (await needed()).purchase(Math.round(amountCents), currency, Math.round(tipCents || 0));

export const timCredit = async (amountCents: number, currency = 'CHF'): Promise<TimTransaction> =>
  (await needed()).credit(Math.round(amountCents), currency);

export const timReversal = async (
  amountCents: number,
  currency: string | undefined,
  terminalRef: string,
): Promise<TimTransaction> => (await needed()).reversal(Math.round(amountCents), currency ?? 'CHF', terminalRef);

/** The terminal's day close. */
export const timBalance = async (): Promise<unknown> => (await needed()).balance();
export const timDailyClose = timBalance;

export const timLogin = async (): Promise<unknown> => (await needed()).login();
export const timLogout = async (): Promise<unknown> => (await needed()).logout();
export const timDeactivate = async (): Promise<unknown> => (await needed()).deactivate();

export const timCancel = async (): Promise<void> => void (await worldlineTim.get()?.cancel());
export const timDisconnect = async (): Promise<void> => void (await worldlineTim.get()?.disconnect());
export const timShutdown = timDisconnect;

export const timGetStatus = async (): Promise<TimStatus | null> => (await worldlineTim.get()?.getStatus()) ?? null;

const listed = <File>(files: File[] | undefined): File[] => (Array.isArray(files) ? files : []);

export const timListLogFiles = async (): Promise<TimLogFile[]> => listed(await worldlineTim.get()?.listLogFiles());

export const timListArchivedLogFiles = async (): Promise<TimArchivedLogFile[]> =>
  listed(await worldlineTim.get()?.listArchivedLogFiles?.());

export const timReadLogFile = async (): ReturnType<WorldlineTimModule['readLogFile']> =>
  (await worldlineTim.get()?.readLogFile()) ?? null;

export const timReadLogFileNamed = async (filename: string): ReturnType<WorldlineTimModule['readLogFileNamed']> =>
  (await worldlineTim.get()?.readLogFileNamed(filename)) ?? null;

export const timReadArchivedLogFile = async (archive: string, filename: string): Promise<{ content: string } | null> =>
  (await worldlineTim.get()?.readArchivedLogFile?.(archive, filename)) ?? null;
