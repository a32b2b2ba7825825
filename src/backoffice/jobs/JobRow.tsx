import clsx from 'clsx';
import type { ReactNode } from 'react';
import style from './JobRow.module.css';
import { isPast, type Job } from './jobRecord.ts';
import { jobTime } from './jobTime.ts';

interface Props {
  job: Job;
  number: string;
  /** Below the number. */
  tag?: string | undefined;
  /** What it is about. */
  thing: string;
  /** A `JobBadge`. */
  badge: ReactNode;
  onPress: () => void;
}

export function JobRow({ job, number, tag, thing, badge, onPress }: Props) {
  return (
    <li className={style.item}>
      <button type="button" className={clsx(style.row, isPast(job) && style.past)} onClick={onPress}>
        <span className={style.number}>
          {number}
          {tag && (
            <small>
              <span className={style.dot}>{'  · '}</span>
              {tag}
            </small>
          )}
        </span>
        <span className={style.about}>
          <b>{job.customerName}</b>
          <span>{thing}</span>
        </span>
        {badge}
        <time>{jobTime(job.createdAt)}</time>
      </button>
    </li>
  );
}
