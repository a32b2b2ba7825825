import type { DeviceAnswer, DeviceRequest } from '../../host/deviceRequest.ts';
import { host } from './host.ts';

/**
 * HTTP to a device on the shop's network, whose certificate is its own. Answers with the device's status, headers and
 * bytes, or with `failed` and the system's code when it gave no answer.
 */
export const deviceHttp = (request: DeviceRequest): Promise<DeviceAnswer> => host().deviceRequest(request);
