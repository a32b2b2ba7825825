import { Users } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { initials } from '../../ui/avatarLook.ts';
import { Card } from '../../ui/Card.tsx';
import { formatCHF, formatCount } from './figureTexts.ts';
import { NoFigures } from './NoFigures.tsx';
import type { Employee } from './reportsSummary.ts';
import { TopList } from './TopList.tsx';
import style from './Tops.module.css';

const averageCents = ({ revenueCents, orderCount }: Employee): number =>
  orderCount ? Math.round(revenueCents / orderCount) : 0;

export function TopEmployees({ employees }: { employees: Employee[] }) {
  const t = useLanguageStore((state) => state.t);
  const about = (employee: Employee): string =>
    `${formatCount(employee.orderCount)} ${t('reports_kpi_orders', { count: employee.orderCount })} · ${t('reports_emp_avg')} ${formatCHF(averageCents(employee))}`;
  return (
    <Card title={t('reports_top_employees')} icon={Users}>
      {employees.length ? (
        <TopList all={employees} showAll="reports_show_all_employees">
          {(shown) => (
            <ol className={style.employees}>
              {shown.map((employee, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: names may repeat, and are only shown
                <li key={at}>
                  <b>{at + 1}</b>
                  <i className={style.face} aria-hidden>
                    {initials(employee.userName)}
                  </i>
                  <span>
                    <strong>{employee.userName}</strong>
                    <small>{about(employee)}</small>
                  </span>
                  <strong>{formatCHF(employee.revenueCents)}</strong>
                </li>
              ))}
            </ol>
          )}
        </TopList>
      ) : (
        <NoFigures />
      )}
    </Card>
  );
}
