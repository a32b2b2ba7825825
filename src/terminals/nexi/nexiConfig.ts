import { storage } from '../../platform/storage.ts';
import { randomCode } from '../randomCode.ts';

export interface NexiConfig {
  terminalIp: string;
  terminalPort: number;
  /** Where the register listens for what the terminal hands over. */
  listenPort: number;
  /** Registers that share a terminal need different ones: it tells them whose transaction was the last. */
  workstationId: string;
}

export const NEXI_DEFAULT_PORT = 4100;
export const NEXI_DEFAULT_LISTEN_PORT = 4102;
/** Of registers whose terminal was set up before each had a name of its own: two of them cannot share one. */
export const NEXI_DEFAULT_WORKSTATION_ID = 'Velnora-POS';

let proposed: string | undefined;

/** A name that no other register has, until this one is given another. */
export function proposedWorkstationId(): string {
  proposed ??= `${NEXI_DEFAULT_WORKSTATION_ID}-${randomCode().slice(0, 4).toUpperCase()}`;
  return proposed;
}

export const NEXI_STORAGE_KEYS = {
  ip: 'nexi_terminal_ip',
  port: 'nexi_terminal_port',
  listenPort: 'nexi_listen_port',
  workstationId: 'nexi_workstation_id',
} as const;

const portOf = (text: string | null, standard: number): number => {
  const port = Number.parseInt(text ?? '', 10);
  return port > 0 ? port : standard;
};

/** The terminal of this register; null when none is set up. */
export async function loadNexiConfig(): Promise<NexiConfig | null> {
  const { ip, port, listenPort, workstationId } = NEXI_STORAGE_KEYS;
  try {
    const texts = await Promise.all([ip, port, listenPort, workstationId].map((key) => storage.get(key)));
    const [address = null, terminal = null, listen = null, workstation = null] = texts;
    if (!address?.trim()) return null;
    return {
      terminalIp: address.trim(),
      terminalPort: portOf(terminal, NEXI_DEFAULT_PORT),
      listenPort: portOf(listen, NEXI_DEFAULT_LISTEN_PORT),
      workstationId: workstation?.trim() || NEXI_DEFAULT_WORKSTATION_ID,
    };
  } catch {
    return null;
  }
}

/** What is typed for a terminal: ports may still be texts. */
type TypedNexiConfig = { [Field in keyof NexiConfig]: NexiConfig[Field] | string };

const orStandard = (value: string | number, standard: string | number): string =>
  String(value || standard).trim() || String(standard);

/** Rejects when the device cannot store it. */
export async function saveNexiConfig(config: TypedNexiConfig): Promise<void> {
  const { ip, port, listenPort, workstationId } = NEXI_STORAGE_KEYS;
  await storage.change({
    [ip]: String(config.terminalIp).trim(),
    [port]: orStandard(config.terminalPort, NEXI_DEFAULT_PORT),
    [listenPort]: orStandard(config.listenPort, NEXI_DEFAULT_LISTEN_PORT),
    [workstationId]: orStandard(config.workstationId, proposedWorkstationId()),
  });
}
