import { Calendar, MapPin } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { printLocale } from '../../i18n/printLocale.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { MonthPicker } from './MonthPicker.tsx';
import style from './ReportFilters.module.css';
import { monthList, PERIODS, type PeriodKey } from './reportPeriods.ts';
import { useReports } from './useReports.ts';

/** Which period and which branch the figures are of. */
export function ReportFilters() {
  const isCustom = useReports(({ period, month }) => period === 'custom' && !month);
  return (
    <div className={style.filters}>
      <Periods />
      {isCustom && <CustomRange />}
      <Branches />
    </div>
  );
}

function Periods() {
  const t = useLanguageStore((state) => state.t);
  const language = useLanguageStore((state) => state.language);
  const months = useMemo(() => monthList(printLocale(language)), [language]);
  const period = useReports((state) => state.period);
  const month = useReports((state) => state.month);
  const choosePeriod = useReports((state) => state.choosePeriod);
  const [isPicking, setIsPicking] = useState(false);
  const chosen = months.find(({ value }) => value === month);
  const periods = PERIODS.map(({ key, label }) => ({
    key,
    label: t(label),
    ...(key === 'custom' && { icon: Calendar }),
  }));
  return (
    <>
      <Chips<PeriodKey | 'pick'>
        wrap
        items={[...periods, { key: 'pick', label: `${chosen?.label ?? t('report_month_label')} ▾` }]}
        value={month ? 'pick' : period}
        onChange={(key) => (key === 'pick' ? setIsPicking(true) : choosePeriod(key))}
      />
      {isPicking && <MonthPicker months={months} onClose={() => setIsPicking(false)} />}
    </>
  );
}

function CustomRange() {
  const t = useLanguageStore((state) => state.t);
  const fromText = useReports((state) => state.fromText);
  const toText = useReports((state) => state.toText);
  const isInvalid = useReports((state) => state.isRangeInvalid);
  const typeRange = useReports((state) => state.typeRange);
  const apply = useReports((state) => state.applyCustomRange);
  const shared = { keyboard: 'date', placeholder: t('reports_date_placeholder'), onEnter: apply } as const;
  return (
    <div className={style.range}>
      <Field label={t('reports_custom_from')}>
        <TextInput {...shared} value={fromText} onChange={(text) => typeRange({ fromText: text })} />
      </Field>
      <Field label={t('reports_custom_to')}>
        <TextInput {...shared} value={toText} onChange={(text) => typeRange({ toText: text })} />
      </Field>
      <Button kind="primary" onPress={apply}>
        {t('reports_custom_apply')}
      </Button>
      {isInvalid && <ErrorText text={t('reports_custom_invalid')} />}
    </div>
  );
}

function Branches() {
  const t = useLanguageStore((state) => state.t);
  const branches = useReports((state) => state.branches);
  const branch = useReports((state) => state.branch);
  const chooseBranch = useReports((state) => state.chooseBranch);
  if (!branches.length) return null;
  const items = [
    { key: '', label: t('report_branch_current') },
    ...(branches.length > 1 ? [{ key: 'ALL', label: t('report_branch_all') }] : []),
    ...branches.map(({ id, name }) => ({ key: id, label: name })),
  ];
  return (
    <div className={style.branches}>
      <span>
        <MapPin />
        {t('report_filter_branch')}
      </span>
      <Chips items={items} value={branch} onChange={chooseBranch} />
    </div>
  );
}
