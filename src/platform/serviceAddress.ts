import { host } from './host.ts';

let address = '/service';

/** Base of the service's API. In the page that is the host, which passes it on. */
export const serviceAddress = (): string => address;

/** Points the register at a service directly, without a page: in tests. */
export function setServiceAddress(url: string): void {
  address = url;
}

/** The service's public address, for a page of its own that another screen opens. */
export const publicServiceAddress = (): Promise<string> => host().serviceAddress();
