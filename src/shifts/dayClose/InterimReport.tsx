import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './InterimReport.module.css';
import { useDayClose, useDayCloseVisit } from './useDayClose.ts';

/** How the day stands, as paper would tell it: for a register without a printer. */
export function InterimReport() {
  const t = useLanguageStore((state) => state.t);
  const visit = useDayCloseVisit();
  const text = useDayClose(({ shownReport }) => shownReport);
  if (text === null) return null;
  return (
    <Dialog title={t('x_report')} size="order" reads onClose={() => visit.setState({ shownReport: null })}>
      <pre className={style.paper}>{text}</pre>
    </Dialog>
  );
}
