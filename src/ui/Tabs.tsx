import style from './Tabs.module.css';

interface Props<Key extends string> {
  items: { key: Key; label: string }[];
  value: Key;
  onChange: (key: Key) => void;
}

/** Views of one screen. */
export function Tabs<Key extends string>({ items, value, onChange }: Props<Key>) {
  return (
    <div className={style.tabs} role="tablist">
      {items.map(({ key, label }) => (
        <button key={key} type="button" role="tab" aria-selected={key === value} onClick={() => onChange(key)}>
          {label}
        </button>
      ))}
    </div>
  );
}
