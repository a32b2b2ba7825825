import { useFieldInput } from './Field.tsx';
import style from './Select.module.css';

interface Props<Key extends string> {
  value: Key;
  options: { key: Key; label: string }[];
  onChange: (key: Key) => void;
  /** Name for screen readers where no `Field` is around it, or several inputs share one. */
  label?: string;
  disabled?: boolean;
}

export function Select<Key extends string>({ value, options, onChange, label, disabled }: Props<Key>) {
  return (
    <select
      {...useFieldInput(label)}
      className={style.select}
      value={value}
      disabled={disabled}
      onChange={(event) => onChange(event.target.value as Key)}
    >
      {options.map((option) => (
        <option key={option.key} value={option.key}>
          {option.label}
        </option>
      ))}
    </select>
  );
}
