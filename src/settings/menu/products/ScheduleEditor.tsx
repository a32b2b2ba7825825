import clsx from 'clsx';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Switch } from '../../../ui/fields/Switch.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { Hint } from '../../../ui/Hint.tsx';
import { SCHEDULE_DAYS, type ScheduleRow, typedTime } from './availabilitySchedule.ts';
import style from './ScheduleEditor.module.css';

interface Props {
  rows: readonly ScheduleRow[];
  onChange: (rows: ScheduleRow[]) => void;
  disabled?: boolean;
}

const TIMES = [
  { field: 'from', labelKey: 'schedule_from' },
  { field: 'to', labelKey: 'schedule_to' },
] as const;

/** On which days a product can be sold, and between which times. */
export function ScheduleEditor({ rows, onChange, disabled = false }: Props) {
  const t = useLanguageStore((state) => state.t);
  const rowOf = (wanted: number): ScheduleRow =>
    rows.find(({ day }) => day === wanted) ?? { day: wanted, enabled: false, from: '', to: '' };
  return (
    <>
      <Hint text={t('schedule_hint')} />
      <div className={style.week}>
        {SCHEDULE_DAYS.map(({ day, labelKey }) => {
          const row = rowOf(day);
          const change = (changes: Partial<ScheduleRow>) =>
            onChange(SCHEDULE_DAYS.map((each) => (each.day === day ? { ...row, ...changes } : rowOf(each.day))));
          return (
            <div key={day} className={clsx(style.day, row.enabled && style.on)}>
              <Switch
                label={t(labelKey)}
                spoken={`${t('schedule_day_toggle')} ${t(labelKey)}`}
                checked={row.enabled}
                disabled={disabled}
                onChange={(enabled) => change({ enabled })}
              />
              {row.enabled ? (
                TIMES.map((time) => (
                  <TextInput
                    key={time.field}
                    value={row[time.field]}
                    label={`${t(labelKey)} ${t(time.labelKey)}`}
                    placeholder={t('schedule_all_day')}
                    keyboard="numeric"
                    maxLength={5}
                    typedOver
                    disabled={disabled}
                    onChange={(text) => change({ [time.field]: typedTime(text) })}
                  />
                ))
              ) : (
                <span>{t('schedule_not_available')}</span>
              )}
            </div>
          );
        })}
      </div>
    </>
  );
}
