import { useFieldGroup } from './Field.tsx';
import style from './Segments.module.css';

interface Props<Key extends string> {
  items: { key: Key; label: string }[];
  value: Key;
  onChange: (key: Key) => void;
}

/** The value of one setting, out of two or three. */
export function Segments<Key extends string>({ items, value, onChange }: Props<Key>) {
  return (
    <fieldset {...useFieldGroup()} className={style.segments}>
      {items.map(({ key, label }) => (
        <button key={key} type="button" aria-pressed={key === value} onClick={() => onChange(key)}>
          {label}
        </button>
      ))}
    </fieldset>
  );
}
