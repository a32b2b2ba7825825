import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { useSettings } from '../settingsStore.ts';
import style from './PrintSettingsCard.module.css';
import type { PrintGroupKey } from './printSettings.ts';

interface Props {
  groupKey: PrintGroupKey;
  title: string;
  children: ReactNode;
}

/** Settings of one subject, folded until somebody looks for them. */
export function PrintGroup({ groupKey, title, children }: Props) {
  const isOpen = useSettings(({ expandedPrintGroups }) => expandedPrintGroups[groupKey] === true);
  const toggle = useSettings(({ togglePrintGroup }) => togglePrintGroup);
  return (
    <section className={style.group}>
      <button type="button" aria-expanded={isOpen} onClick={() => toggle(groupKey)}>
        {title}
        <ChevronDown />
      </button>
      {isOpen && <div>{children}</div>}
    </section>
  );
}
