import type { AnnouncedService } from '../../host/dnsSd.ts';
import { host } from './host.ts';

export type { AnnouncedService };

/** What devices on the register's network say within this time that they offer, by services such as "ipp". */
export const browseServices = (types: string[], durationMs: number): Promise<AnnouncedService[]> =>
  host().browseServices(types, durationMs);
