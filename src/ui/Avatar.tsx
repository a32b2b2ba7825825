import { useState } from 'react';
import style from './Avatar.module.css';
import { avatarColour, initials } from './avatarLook.ts';
import { Badge } from './Badge.tsx';

interface Props {
  name: string;
  picture?: string | null | undefined;
  badge?: string | undefined;
}

/** A person's picture, or their initials. */
export function Avatar({ name, picture, badge }: Props) {
  const [failed, setFailed] = useState<string>();
  return (
    <span className={style.avatar}>
      {picture && picture !== failed ? (
        <img src={picture} alt="" onError={() => setFailed(picture)} />
      ) : (
        <span className={style.initials} style={{ backgroundColor: avatarColour(name) }} aria-hidden>
          {initials(name)}
        </span>
      )}
      {badge && <Badge text={badge} />}
    </span>
  );
}
