import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import style from './DeviceState.module.css';
import { withoutSign } from './warningSign.ts';

const LONG_TEXT = 60;

interface Props {
  icon: LucideIcon;
  /** It turns while the device works or waits. */
  state: 'works' | 'rests' | 'failed';
  words: string;
}

/** What a device does or waits for, in words that can be read from afar. */
export const DeviceState = ({ icon: Icon, state, words }: Props) => (
  <>
    <span className={clsx(style.ring, state !== 'works' && style[state])}>
      <Icon aria-hidden />
    </span>
    <p className={clsx(style.words, words.length > LONG_TEXT && style.long)}>{withoutSign(words)}</p>
  </>
);
