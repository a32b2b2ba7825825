import { toBase64 } from '../../platform/bytes.ts';
import { deviceHttp } from '../../platform/deviceHttp.ts';
import type { CashRecyclerConfig } from './recyclerConfig.ts';
import { deviceUiUrl } from './recyclerConfig.ts';

/** The machine said no, or nothing: then there is no `status`. */
export class MachineFailure extends Error {
  readonly status: number | undefined;
  readonly body: unknown;

  constructor(message: string, status?: number, body?: unknown) {
    super(message);
    this.name = 'MachineFailure';
    this.status = status;
    this.body = body;
  }
}

export const machineStatusOf = (error: unknown): number | undefined =>
  error instanceof MachineFailure ? error.status : undefined;

/** What each machine has set at the sign-in, by its address: a client lives for one operation only. */
const cookies = new Map<string, Map<string, string>>();

function keepCookies(machine: string, header = ''): void {
  const kept = cookies.get(machine) ?? new Map<string, string>();
  cookies.set(machine, kept);
  for (const line of header.split('\n')) {
    const [, name, value = ''] = /^\s*([^=;\s]+)=([^;]*)/.exec(line) ?? [];
    if (name) kept.set(name, value.trim());
  }
}

const cookieHeader = (machine: string): Record<string, string> => {
  const kept = [...(cookies.get(machine) ?? [])].map(([name, value]) => `${name}=${value}`);
  return kept.length ? { Cookie: kept.join('; ') } : {};
};

/** A text that is no JSON stays as it is. */
function parsed(text: string): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

export interface MachineRequest {
  method: string;
  /** Below the machine's interface, such as "/status". */
  path: string;
  body?: object | undefined;
  timeoutMs: number;
}

export function machineUrl(config: CashRecyclerConfig, path: string): string {
  const device = config.device.trim();
  const query = device && `${path.includes('?') ? '&' : '?'}device=${encodeURIComponent(device)}`;
  return `${deviceUiUrl(config) ?? 'http://'}/api${path}${query}`;
}

/** One request to the machine. Answers what it said; rejects with a `MachineFailure`. */
export async function askMachine(
  config: CashRecyclerConfig,
  { method, path, body, timeoutMs }: MachineRequest,
): Promise<unknown> {
  const machine = deviceUiUrl(config) ?? '';
  const answer = await deviceHttp({
    method,
    url: machineUrl(config, path),
    headers: {
      Authorization: `Basic ${toBase64(new TextEncoder().encode(`${config.user}:${config.pass}`))}`,
      'Content-Type': 'application/json',
      ...cookieHeader(machine),
    },
    ...(body && { body: JSON.stringify(body) }),
    timeoutMs,
  });
  if ('failed' in answer) throw new MachineFailure(answer.failed);
  keepCookies(machine, answer.headers['set-cookie']);
  const said = parsed(new TextDecoder().decode(answer.body));
  if (answer.status < 200 || answer.status > 299)
    throw new MachineFailure(`HTTP ${answer.status}`, answer.status, said);
  return said;
}
