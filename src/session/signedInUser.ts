import { type FieldKinds, isRecord, partOf, withKinds } from '../platform/outsideData.ts';

/** The signed-in account, kept whole as the service sent it. */
export interface SignedInUser {
  id: string;
  email?: string | null;
  name?: string | null;
  /** "RESTAURANT_OWNER" or "RESTAURANT_STAFF". */
  role?: string | null;
  permissions?: Readonly<Record<string, unknown>> | null;
  locationId?: string | null;
  location?: {
    name?: string | null;
    address?: string | null;
    phone?: string | null;
    /** Opens the screen on which guests see which orders are ready. */
    displayToken?: string | null;
    /** False: the register sends no orders there. */
    posDisplaySendEnabled?: boolean | null;
  } | null;
  restaurant?: {
    id?: string | null;
    name?: string | null;
    category?: string | null;
    address?: string | null;
    /** True for a demonstration location. */
    demoMode?: boolean | null;
  } | null;
  posRegisterName?: string | null;
  profilePicture?: string | null;
}

const USER: FieldKinds<SignedInUser> = {
  id: 'string',
  email: 'string',
  name: 'string',
  role: 'string',
  locationId: 'string',
  posRegisterName: 'string',
  profilePicture: 'string',
};

const LOCATION: FieldKinds<NonNullable<SignedInUser['location']>> = {
  name: 'string',
  address: 'string',
  phone: 'string',
  displayToken: 'string',
};

const RESTAURANT: FieldKinds<NonNullable<SignedInUser['restaurant']>> = {
  id: 'string',
  name: 'string',
  category: 'string',
  address: 'string',
};

/** An account of the service or of the disk, whose texts can be shown and printed; null for anything else. */
export function readUser(sent: unknown): SignedInUser | null {
  if (!isRecord(sent)) return null;
  const user = withKinds(sent as unknown as SignedInUser, USER);
  const { location, restaurant } = user;
  return {
    ...user,
    ...(location && { location: partOf(location, LOCATION) ?? null }),
    ...(restaurant && { restaurant: partOf(restaurant, RESTAURANT) ?? null }),
  };
}

export const isOwner = (user: SignedInUser | null): boolean => user?.role === 'RESTAURANT_OWNER';

/** Whether the account holds a permission, such as "pos.refund". An owner holds them all. */
export const userHasPermission = (user: SignedInUser | null, key: string): boolean =>
  isOwner(user) || !!user?.permissions?.[key];

/** Why an account may not use the register, as the key of a text; null when it may. */
export function accessRefusal(user: SignedInUser): string | null {
  if (isOwner(user)) return null;
  if (user.role !== 'RESTAURANT_STAFF') return 'login_no_access_role';
  return userHasPermission(user, 'pos') || userHasPermission(user, 'orders') ? null : 'login_no_pos_permission';
}

/** Whether the account may see turnover figures. Stricter than a permission: only exactly true grants it. */
export const canSeeRevenue = (user: SignedInUser | null): boolean =>
  isOwner(user) || (user?.role === 'RESTAURANT_STAFF' && user.permissions?.['pos.reports'] === true);
