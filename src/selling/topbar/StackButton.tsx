import type { LucideIcon } from 'lucide-react';
import style from './PosTopBar.module.css';

interface Props {
  icon: LucideIcon;
  label: string;
  on?: boolean;
  onPress: () => void;
}

/** A button of the bar: its label stands under the symbol, beside it, or is left out, as there is room. */
export const StackButton = ({ icon: Icon, label, on, onPress }: Props) => (
  <button type="button" className={style.stack} aria-label={label} aria-pressed={on} onClick={onPress}>
    <Icon />
    <span>{label}</span>
  </button>
);
