import { useLanguageStore } from '../../i18n/languageStore.ts';
import { selectTable } from './joinTable.ts';
import { TableChoice } from './TableChoice.tsx';

/** Takes the cart to a table, also to one with an open ticket. */
export function TablePicker({ onClose }: { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  return <TableChoice title={t('table_select_title')} onChoose={selectTable} onClose={onClose} />;
}
