import style from './Chips.module.css';
import { useFieldGroup } from './Field.tsx';

interface Props<Key extends string> {
  items: { key: Key; label: string }[];
  value: Key;
  onChange: (key: Key) => void;
}

/** Filters over a list. */
export function Chips<Key extends string>({ items, value, onChange }: Props<Key>) {
  return (
    <fieldset {...useFieldGroup()} className={style.chips}>
      {items.map(({ key, label }) => (
        <button key={key} type="button" aria-pressed={key === value} onClick={() => onChange(key)}>
          {label}
        </button>
      ))}
    </fieldset>
  );
}
