import type { ComponentProps } from 'react';
import { Badge } from '../../ui/Badge.tsx';
import style from './JobBadge.module.css';

/** The state of a job, in a list and beside its number. */
export const JobBadge = ({ tone = 'neutral', text }: ComponentProps<typeof Badge>) => (
  <span className={style.state}>
    <Badge tone={tone} text={text} />
  </span>
);
