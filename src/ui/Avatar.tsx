import style from './Avatar.module.css';
import { avatarColour, initials } from './avatarLook.ts';
import { Badge } from './Badge.tsx';
import { Picture } from './Picture.tsx';

interface Props {
  name: string;
  picture?: string | null | undefined;
  badge?: string | undefined;
}

/** A person's picture, or their initials. */
export function Avatar({ name, picture, badge }: Props) {
  return (
    <span className={style.avatar}>
      <Picture
        src={picture}
        instead={
          <span className={style.initials} style={{ backgroundColor: avatarColour(name) }} aria-hidden>
            {initials(name)}
          </span>
        }
      />
      {badge && <Badge text={badge} />}
    </span>
  );
}
