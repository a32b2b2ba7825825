import type { FastifyRequest } from 'fastify';
import type { StaffMember } from '../staff/staff.ts';

/** Who asks for something to be booked. */
export interface Caller {
  staff: StaffMember;
  device: string;
  /** The register sends it again: it happened while the service was out of reach. */
  replay: boolean;
}

export const callerOf = ({ staff, headers }: FastifyRequest): Caller => ({
  staff,
  device: String(headers['x-device-id'] ?? ''),
  replay: headers['x-velnora-offline-replay'] === '1',
});
