import { serviceAddress } from '../../platform/serviceAddress.ts';

/** Where the picture of a product or category is; nothing without one. */
export const pictureAddress = (imageUrl: string | null | undefined): string | undefined =>
  imageUrl?.startsWith('/') ? serviceAddress() + imageUrl : imageUrl || undefined;
