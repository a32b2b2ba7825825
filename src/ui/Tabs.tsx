import clsx from 'clsx';
import { Check } from 'lucide-react';
import style from './Tabs.module.css';

interface Props<Key extends string> {
  /** `mark`: a tick stands there, and this is what it says. */
  items: { key: Key; label: string; mark?: string | undefined }[];
  value: Key;
  onChange: (key: Key) => void;
  /** Within a card: smaller, over its whole width. */
  inside?: boolean;
}

/** Views of one screen or card. */
export function Tabs<Key extends string>({ items, value, onChange, inside }: Props<Key>) {
  return (
    <div className={clsx(style.tabs, inside && style.inside)} role="tablist">
      {items.map(({ key, label, mark }) => (
        <button key={key} type="button" role="tab" aria-selected={key === value} onClick={() => onChange(key)}>
          {label}
          {mark && (
            <i role="img" aria-label={mark}>
              <Check />
            </i>
          )}
        </button>
      ))}
    </div>
  );
}
