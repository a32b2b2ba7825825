let address = '/service';

/** Base of the service's API. In the page that is the host, which passes it on. */
export const serviceAddress = (): string => address;

/** Points the register at a service directly, without a page: in tests. */
export function setServiceAddress(url: string): void {
  address = url;
}
