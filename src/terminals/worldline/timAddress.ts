import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { storedTimAddress, timPortOf } from './timTerminal.ts';

export type TimAddress = NonNullable<Awaited<ReturnType<typeof storedTimAddress>>>;

async function servedAddress(): Promise<TimAddress | null> {
  const { configured, terminalIp, terminalPort } = fieldsOf((await api.get('/pos/wordline/credentials')).data);
  const address = textOf(terminalIp);
  return configured === true && address ? { terminalIp: address, terminalPort: timPortOf(terminalPort) } : null;
}

/** The terminal that this device knows, else the one that the owner has entered at the service. */
export const findTimAddress = async (): Promise<TimAddress | null> =>
  (await storedTimAddress().catch(() => null)) ?? (await servedAddress().catch(() => null));
