import { buildSettings } from '../../platform/buildSettings.ts';

export const navigationLink = (address: string): string => buildSettings().mapSearch + encodeURIComponent(address);

/** The page where a driver reports on the delivery. */
export const orderPageLink = (orderId: string): string => `${buildSettings().orderPages}/order/${orderId}`;
