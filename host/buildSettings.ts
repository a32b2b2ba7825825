export interface ServiceAddresses {
  service: string;
  serviceWeb?: string | undefined;
  kioskReceiptUnpaidLocations?: string[] | undefined;
}

/**
 * Where the service and its web pages are for everybody but this page, which asks the service through
 * `serviceAddress`.
 */
export function buildSettingsOf({ service, serviceWeb, kioskReceiptUnpaidLocations = [] }: ServiceAddresses) {
  const domain = /^https?:\/\/api\.(.+)$/.exec(service)?.[1];
  const withoutLabel = service.replace(/^(https?:\/\/)api\./, '$1');
  const web = serviceWeb ?? withoutLabel;
  return {
    /** The service's API. */
    service,
    /** The owner's web panel. */
    ownerPanel: domain ? `https://owner.${domain}` : service,
    /** Beginning of the page that a second screen shows to the customer. */
    customerDisplay: withoutLabel,
    /** The service's web address as people read it. */
    webHost: new URL(web).host,
    /** An order's page is this, "/order/" and its id. */
    orderPages: web,
    /** Names the newest version of the register. */
    versionsFile: `${web}/app-versions.json`,
    /** Opens a map at the address that follows, encoded for a query. */
    mapSearch: 'https://www.google.com/maps/search/?api=1&query=',
    /** Locations where an order from the kiosk gets its receipt before it is paid. */
    kioskReceiptUnpaidLocations,
  };
}
