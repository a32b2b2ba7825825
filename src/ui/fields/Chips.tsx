import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import style from './Chips.module.css';
import { useFieldGroup } from './Field.tsx';

interface Props<Key extends string> {
  items: { key: Key; label: string; icon?: LucideIcon }[];
  /** Several in a list: the ones that are chosen, where any may be. */
  value: Key | readonly Key[];
  /** The one that was tapped. */
  onChange: (key: Key) => void;
  /** All of them in sight, on as many lines as they need. */
  wrap?: boolean;
}

/** Filters over a list, or a few short choices of which any may be chosen. */
export function Chips<Key extends string>({ items, value, onChange, wrap }: Props<Key>) {
  return (
    <fieldset {...useFieldGroup()} className={clsx(style.chips, wrap && style.wrap)}>
      {items.map(({ key, label, icon: Icon }) => (
        <button key={key} type="button" aria-pressed={[value].flat().includes(key)} onClick={() => onChange(key)}>
          {Icon && <Icon />}
          {label}
        </button>
      ))}
    </fieldset>
  );
}
