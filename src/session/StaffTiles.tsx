import { useLanguageStore } from '../i18n/languageStore.ts';
import { Avatar } from '../ui/Avatar.tsx';
import type { StaffMember } from './authStore.ts';
import style from './StaffTiles.module.css';

interface Props {
  members: StaffMember[];
  /** "Owner" for owners when not given. */
  badgeOf?: (member: StaffMember) => string | undefined;
  /** With the name that the tile shows. */
  onPress: (member: StaffMember, name: string) => void;
}

const ownerBadge = ({ isOwner }: StaffMember) => (isOwner ? 'Owner' : undefined);

/** The people who may take the register, three to a row. */
export function StaffTiles({ members, badgeOf = ownerBadge, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <ul className={style.tiles}>
      {members.map((member) => {
        const name = member.name || t('staff');
        return (
          <li key={member.id}>
            <button type="button" aria-label={name} onClick={() => onPress(member, name)}>
              <Avatar name={name} picture={member.profilePicture} badge={badgeOf(member)} />
              <span className={style.name}>{name}</span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
