import clsx from 'clsx';
import { Lock, User } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { TableRecord } from '../tableRecord.ts';
import style from './tableLook.module.css';
import { servedByOf } from './tableState.ts';

/** Whose table it is; nothing where that does not matter. */
export function ServedBy({ table }: { table: TableRecord }) {
  const t = useLanguageStore((state) => state.t);
  const served = servedByOf(table, t);
  if (!served) return null;
  const { name, isMine, isLocked } = served;
  if (isMine) return <b className={style.mine}>{name}</b>;
  const Icon = isLocked ? Lock : User;
  return (
    <span role="img" className={clsx(style.by, isLocked && style.locked)} aria-label={t('table_served_by', { name })}>
      <Icon />
      <span>{name}</span>
    </span>
  );
}
