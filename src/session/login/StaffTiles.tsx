import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Avatar } from '../../ui/Avatar.tsx';
import type { StaffMember } from '../authStore.ts';
import style from './StaffTiles.module.css';

interface Props {
  members: StaffMember[];
  /** Tells who the owner is when not given. */
  badgeOf?: (member: StaffMember) => string | undefined;
  /** As many as look well when not given. */
  columns?: number;
  /** With the name that the tile shows. */
  onPress: (member: StaffMember, name: string) => void;
}

/** Two rows hold twelve people: nobody has to look for themselves below the edge. */
const columnsFor = (count: number): number => (count <= 3 ? count : Math.min(6, Math.ceil(count / 2)));

/** The people who may take the register. A last row that is not full stands in the middle. */
export function StaffTiles({ members, badgeOf, columns = columnsFor(members.length), onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  const ownerBadge = ({ isOwner }: StaffMember) => (isOwner ? t('role_owner') : undefined);
  const inLastRow = members.length % columns;
  return (
    <ul
      className={style.tiles}
      style={{ gridTemplateColumns: `repeat(${columns * 2}, minmax(0, var(--half-a-tile)))` }}
    >
      {members.map((member, at) => {
        const name = member.name || t('staff');
        const beginsLastRow = inLastRow > 0 && at === members.length - inLastRow;
        return (
          <li key={member.id} style={beginsLastRow ? { gridColumnStart: columns - inLastRow + 1 } : undefined}>
            <button type="button" aria-label={name} onClick={() => onPress(member, name)}>
              <Avatar name={name} picture={member.profilePicture} badge={(badgeOf ?? ownerBadge)(member)} />
              <span className={style.name}>{name}</span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
