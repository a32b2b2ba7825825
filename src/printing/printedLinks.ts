/** The service's public web host. */
const SERVICE_WEB: string = import.meta.env?.VITE_SERVICE_WEB ?? 'www.velnora.example';

/** Opens a map at the address that follows. */
const MAP_SEARCH_LINK: string =
  import.meta.env?.VITE_MAP_SEARCH_LINK ?? 'https://www.google.com/maps/search/?api=1&query=';

export const navigationLink = (address: string): string => MAP_SEARCH_LINK + encodeURIComponent(address);

/** The page where a driver reports on the delivery. */
export const orderPageLink = (orderId: string): string => `https://${SERVICE_WEB}/order/${orderId}`;
