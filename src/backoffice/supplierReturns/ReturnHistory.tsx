import { PackageOpen, Printer } from 'lucide-react';
import { useStore } from 'zustand';
import { WhenLoaded } from '../../contacts/WhenLoaded.tsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintDate, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { validTime } from '../../printing/receiptRules.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { List, Row } from '../../ui/lists/List.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { printSupplierReturn } from './returnSlip.ts';
import type { ReturnsVisit } from './returnsVisit.ts';
import { historyItemCount, type SupplierReturn } from './supplierReturn.ts';

/** What was sent back to suppliers before, to print a slip again. */
export function ReturnHistory({ visit }: { visit: ReturnsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const historyShown = useStore(visit.store, (state) => state.historyShown);
  const loaded = useStore(visit.history);
  const noWarehouse = useStore(visit.warehouse, (state) => state.noWarehouse);
  if (!historyShown) return null;
  return (
    <Dialog title={t('supplier_return_history')} size="wide" onClose={visit.closeHistory}>
      {noWarehouse ? (
        <EmptyState icon={PackageOpen} title={t('supplier_return_history_empty')} hint={t('inventory_no_wms')} />
      ) : (
        <WhenLoaded loaded={loaded} icon={PackageOpen} onRetry={() => void visit.loadHistory()}>
          {(returns) => (
            <List
              items={returns.map((record, at) => ({ record, key: record.id || record.returnNumber || at }))}
              renderRow={({ record, key }) => <Returned key={key} record={record} />}
              empty={<EmptyState icon={PackageOpen} title={t('supplier_return_history_empty')} />}
            />
          )}
        </WhenLoaded>
      )}
    </Dialog>
  );
}

function Returned({ record }: { record: SupplierReturn }) {
  const t = useLanguageStore((state) => state.t);
  const { returnNumber, createdAt, supplierName } = record;
  const time = validTime(createdAt);
  const about = [
    time ? formatPrintDate(time, PAPER_LOCALE) : '-',
    supplierName || '-',
    `${historyItemCount(record)} ${t('supplier_return_items_count', { count: historyItemCount(record) })}`,
  ];
  return (
    <Row
      title={returnNumber}
      detail={about.join('  ·  ')}
      end={
        <WorkButton icon={Printer} work={() => printSupplierReturn(record)}>
          {t('supplier_return_reprint')}
        </WorkButton>
      }
    />
  );
}
