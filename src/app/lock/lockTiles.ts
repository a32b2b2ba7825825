import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { StaffMember } from '../../session/authStore.ts';
import { isOwner, type SignedInUser } from '../../session/signedInUser.ts';

/** The people who may take the register over: whoever is signed in is always among them. */
export function lockTiles(staffList: StaffMember[], user: SignedInUser | null): StaffMember[] {
  if (!user || staffList.some(({ id }) => id === user.id)) return staffList;
  const self: StaffMember = {
    id: user.id,
    name: user.name || user.email || useLanguageStore.getState().t('role_owner'),
    profilePicture: user.profilePicture || null,
    isOwner: isOwner(user),
    // While nobody can say who has one, whoever is signed in is not asked to choose another.
    hasPin: !staffList.length,
  };
  return [self, ...staffList];
}
