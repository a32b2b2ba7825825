import { buildSettings } from '../../platform/buildSettings.ts';
import { credentials } from '../../platform/credentials.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';

/** The cash recycler of this register. */
export interface CashRecyclerConfig {
  enabled: boolean;
  host: string;
  port: string;
  user: string;
  pass: string;
  /** Which one, where the machine's interface serves several; empty for none. */
  device: string;
}

const STORAGE_KEYS = {
  enabled: 'cashrecycler_enabled',
  host: 'cashrecycler_ip',
  port: 'cashrecycler_port',
  user: 'cashrecycler_user',
  device: 'cashrecycler_device',
} as const;
const PASSWORD_KEY = 'cashrecycler_pass';

const DEFAULT_PORT = '8080';
const portOf = (port: unknown): string => textOf(port) || DEFAULT_PORT;

/** Whether the register works with a machine. */
export const isUsableRecycler = (config: CashRecyclerConfig | null | undefined): config is CashRecyclerConfig =>
  !!config?.enabled && config.host.trim() !== '';

/** What is set on this device. */
export async function loadCashRecyclerConfig(): Promise<CashRecyclerConfig> {
  const { enabled, host, port, user, device } = STORAGE_KEYS;
  const [texts, pass] = await Promise.all([
    Promise.all([enabled, host, port, user, device].map((key) => storage.get(key))),
    credentials.get(PASSWORD_KEY),
  ]);
  const [isEnabled, address, portText, userName, deviceName] = texts;
  return {
    enabled: isEnabled === 'true',
    host: address ?? '',
    port: portText || DEFAULT_PORT,
    user: userName ?? '',
    pass: pass ?? '',
    device: deviceName ?? '',
  };
}

/** Rejects when the device cannot store it. */
export async function saveCashRecyclerConfig(config: CashRecyclerConfig): Promise<void> {
  await Promise.all([
    storage.change({
      [STORAGE_KEYS.enabled]: String(config.enabled),
      [STORAGE_KEYS.host]: config.host.trim(),
      [STORAGE_KEYS.port]: portOf(config.port),
      [STORAGE_KEYS.user]: config.user.trim(),
      [STORAGE_KEYS.device]: config.device.trim(),
    }),
    credentials.set(PASSWORD_KEY, config.pass),
  ]);
}

/** What the owner has set at the service; null without a machine there. */
async function servedConfig(): Promise<CashRecyclerConfig | null> {
  const answer = fieldsOf((await api.get('/pos/cashrecycler/config')).data);
  const host = textOf(answer.cashRecyclerIp);
  if (answer.cashRecyclerEnabled !== true || !host) return null;
  return {
    enabled: true,
    host,
    port: portOf(answer.cashRecyclerPort),
    user: String(answer.cashRecyclerUser ?? ''),
    pass: String(answer.cashRecyclerPassword ?? ''),
    device: String(answer.cashRecyclerDeviceName ?? ''),
  };
}

/** The machine to work with: the device's own, else the one that the service names. That one is never stored. */
export async function resolveCashRecyclerConfig(): Promise<CashRecyclerConfig> {
  const local = await loadCashRecyclerConfig();
  if (isUsableRecycler(local)) return local;
  return (await servedConfig().catch(() => null)) ?? local;
}

/** "http://10.0.0.9:8080"; null without an address. */
export function deviceUiUrl({ host, port }: CashRecyclerConfig): string | null {
  const address = host.trim();
  return address ? `http://${address}:${portOf(port)}` : null;
}

/** Where the owner looks after the shop. */
export const ownerPanelBaseUrl = (): string => buildSettings().ownerPanel;
