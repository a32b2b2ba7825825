import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import style from './MonthPicker.module.css';
import { useReports } from './useReports.ts';

interface Props {
  months: { value: string; label: string }[];
  onClose: () => void;
}

export function MonthPicker({ months, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const month = useReports((state) => state.month);
  const chooseMonth = useReports((state) => state.chooseMonth);
  const choose = (value: string | null) => {
    onClose();
    chooseMonth(value);
  };
  return (
    <Modal label={t('report_month_label')} className={style.picker} onClose={onClose} closesBeside>
      <h2>{t('report_month_label')}</h2>
      <div className={style.months}>
        {month && (
          <button type="button" className={style.clear} onClick={() => choose(null)}>
            {t('report_month_clear')}
          </button>
        )}
        {months.map(({ value, label }) => (
          <button key={value} type="button" aria-pressed={value === month} onClick={() => choose(value)}>
            {label}
          </button>
        ))}
      </div>
    </Modal>
  );
}
