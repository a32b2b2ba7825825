import { Plus, RefreshCw, Search, Wrench } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { WhenLoaded } from '../../contacts/WhenLoaded.tsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { usePulling } from '../../ui/lists/usePulling.ts';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { RecordList, RecordsBody, Tools } from '../RecordsBody.tsx';
import type { Job } from './jobRecord.ts';
import type { JobsVisit } from './jobsVisit.ts';

interface Props<Item extends Job> {
  visit: JobsVisit<Item>;
  /** To the other section. */
  tabs: ReactNode;
  titleKey: string;
  filters: readonly { key: string; labelKey: string }[];
  emptyKey: string;
  addKey: string;
  onAdd: () => void;
  /** Something else is the next step now. */
  adds?: 'next' | 'later';
  /** Between the head and the list. */
  banner: ReactNode;
  /** People may ask for the list again. */
  refreshable?: boolean;
  /** A `JobRow` with its `key`. */
  renderRow: (job: Item) => ReactNode;
}

/** One section of the screen: everything that the shop has taken in, found by its number, a name or a telephone. */
export function JobsTab<Item extends Job>({ visit, tabs, titleKey, adds = 'next', banner, ...list }: Props<Item>) {
  const t = useLanguageStore((state) => state.t);
  const { search, unavailable } = useStore(visit.store);
  if (unavailable)
    return (
      <>
        <ScreenHead title={t('nav_repairs')}>{tabs}</ScreenHead>
        {banner}
        <EmptyState icon={Wrench} title={t(titleKey)} hint={t('repair_not_available')} />
      </>
    );
  return (
    <>
      <ScreenHead
        title={t('nav_repairs')}
        search={
          <TextInput
            value={search}
            onChange={visit.onSearchChange}
            placeholder={t('repair_search_placeholder')}
            label={t('repair_search_placeholder')}
            keyboard="search"
            enterKey="search"
            icon={Search}
            codes
            awaitsKeys
            onEnter={() => void visit.load()}
          />
        }
        tools={
          <Button kind={adds === 'next' ? 'primary' : 'secondary'} icon={Plus} onPress={list.onAdd}>
            {t(list.addKey)}
          </Button>
        }
      >
        {tabs}
      </ScreenHead>
      {banner}
      <JobList visit={visit} {...list} />
    </>
  );
}

type ListProps<Item extends Job> = Omit<Props<Item>, 'tabs' | 'titleKey' | 'adds' | 'banner'>;

function JobList<Item extends Job>({ visit, filters, emptyKey, refreshable, renderRow }: ListProps<Item>) {
  const t = useLanguageStore((state) => state.t);
  const { filter, loading, refreshing } = useStore(visit.store);
  const loaded = useStore(visit.list);
  const pulling = usePulling(() => void visit.refresh());
  return (
    <RecordsBody
      tools={
        <Tools
          end={
            refreshable && (
              <IconButton
                icon={RefreshCw}
                label={t('refresh')}
                quiet
                disabled={refreshing}
                onPress={() => void visit.refresh()}
              />
            )
          }
        >
          <Chips
            items={filters.map(({ key, labelKey }) => ({ key, label: t(labelKey) }))}
            value={filter}
            onChange={visit.chooseFilter}
          />
        </Tools>
      }
    >
      {loading ? (
        <Spinner large />
      ) : (
        <WhenLoaded loaded={loaded} icon={Wrench} onRetry={() => void visit.load()}>
          {(jobs) =>
            jobs.length ? (
              <RecordList pulling={refreshable && pulling}>{jobs.map(renderRow)}</RecordList>
            ) : (
              <EmptyState icon={Wrench} title={t(emptyKey)} />
            )
          }
        </WhenLoaded>
      )}
    </RecordsBody>
  );
}
