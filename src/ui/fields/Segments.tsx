import { useFieldGroup } from './Field.tsx';
import style from './Segments.module.css';

interface Props<Key extends string> {
  /** `spoken`: the name for screen readers, where the label alone does not say what it is about. */
  items: { key: Key; label: string; spoken?: string }[];
  value: Key;
  onChange: (key: Key) => void;
}

/** The value of one setting, out of two or three. */
export function Segments<Key extends string>({ items, value, onChange }: Props<Key>) {
  return (
    <fieldset {...useFieldGroup()} className={style.segments}>
      {items.map(({ key, label, spoken }) => (
        <button key={key} type="button" aria-pressed={key === value} aria-label={spoken} onClick={() => onChange(key)}>
          {label}
        </button>
      ))}
    </fieldset>
  );
}
