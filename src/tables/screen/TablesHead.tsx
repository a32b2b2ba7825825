import { ChevronDown, Users } from 'lucide-react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { TableLegend } from '../look/TableMark.tsx';
import type { TableRecord } from '../tableRecord.ts';
import style from './TablesScreen.module.css';
import { floorsOf, hasPlan, roomsOf } from './tableFilters.ts';
import type { TablesVisit } from './tablesVisit.ts';

interface Props {
  visit: TablesVisit;
  tables: readonly TableRecord[];
}

/** What the colours mean, which tables show, and how. */
export function TablesHead({ visit, tables }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { view, floor, room } = useStore(
    visit.store,
    useShallow((state) => ({ view: state.view, floor: state.floor, room: state.room })),
  );
  return (
    <ScreenHead
      tools={
        <>
          {floorsOf(tables).length > 0 && (
            <Filter
              label={t('tables_floor_label')}
              all={t('tables_all_floors')}
              value={floor}
              onPress={() => visit.show({ name: 'floor' })}
            />
          )}
          {roomsOf(tables, floor).length > 0 && (
            <Filter
              label={t('tables_room_label')}
              all={t('tables_all_rooms')}
              value={room}
              onPress={() => visit.show({ name: 'room' })}
            />
          )}
          <Button icon={Users} onPress={() => visit.show({ name: 'handover' })}>
            {t('tables_handover_button')}
          </Button>
          {hasPlan(tables) && (
            <div className={style.views}>
              <Segments
                items={[
                  { key: 'grid', label: t('tables_default_grid') },
                  { key: 'layout', label: t('tables_default_layout') },
                ]}
                value={view}
                onChange={visit.showView}
              />
            </div>
          )}
        </>
      }
    >
      <div className={style.title}>
        <h1>{t('tables_title')}</h1>
        <TableLegend />
      </div>
    </ScreenHead>
  );
}

interface FilterProps {
  /** What is chosen there. */
  label: string;
  /** Stands for no choice. */
  all: string;
  value: string | null;
  onPress: () => void;
}

const Filter = ({ label, all, value, onPress }: FilterProps) => (
  <button
    type="button"
    className={style.filter}
    aria-label={`${label}: ${value ?? all}`}
    aria-pressed={value !== null}
    onClick={onPress}
  >
    <span>{value ?? all}</span>
    <ChevronDown />
  </button>
);
