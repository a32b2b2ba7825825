import { ArrowRightLeft, type LucideIcon, Split, Users, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { isServedByMe, servedByLabel } from '../../session/serveRules.ts';
import { DialogAmount } from '../../tickets/DialogAmount.tsx';
import { payPart } from '../../tickets/split/splitRound.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { openTransferModal } from '../transfer/openTransfer.ts';
import style from './TableDialog.module.css';
import { clearTable, handleTableCheckout, openSplitBillModal } from './tableActions.ts';
import type { ServedTable, TablesVisit } from './tablesVisit.ts';

interface Props {
  table: ServedTable;
  visit: TablesVisit;
  toSelling: () => void;
}

/** What can be done for the guests of a table: the rarer steps above, the next one at the lower right. */
export function TableDialog({ table, visit, toSelling }: Props) {
  const t = useLanguageStore((state) => state.t);
  const acting = useStore(visit.store, (state) => state.acting);
  const { number, orderId, orderTotal } = table;
  const isMine = isServedByMe(table);
  const name = servedByLabel(table);
  const named = (text: string) => `${text} — ${t('table')} ${number}`;
  const toPayment = () => {
    if (useCartStore.getState().items.length) payPart();
    toSelling();
  };
  return (
    <Dialog
      title={`${t('table')} ${number}`}
      subtitle={
        isMine ? (
          <b className={style.mine}>{t('table_mine_badge')}</b>
        ) : name ? (
          t('table_served_by', { name })
        ) : undefined
      }
      actions={(orderTotal ?? null) !== null && <DialogAmount cents={orderTotal ?? 0} />}
      onClose={visit.close}
      footer={
        <>
          <Button main onPress={visit.close}>
            {t('cancel')}
          </Button>
          <Button
            kind="settle"
            main
            busy={acting === 'checkout'}
            onPress={() => void handleTableCheckout(table, visit, toPayment)}
          >
            {t('table_close')}
          </Button>
          <Button
            kind="primary"
            main
            busy={acting === 'add'}
            onPress={() => void handleTableCheckout(table, visit, toSelling, 'add')}
          >
            {t('add_to_cart')}
          </Button>
        </>
      }
    >
      <div className={style.tasks}>
        <Task
          icon={ArrowRightLeft}
          label={named(t('table_transfer'))}
          busy={acting === `transfer ${number}`}
          onPress={() => void openTransferModal(table, visit)}
        >
          {t('table_transfer')}
        </Task>
        <Task icon={Split} busy={acting === `split ${number}`} onPress={() => void openSplitBillModal(table, visit)}>
          {t('split_bill')}
        </Task>
        <Task icon={X} removes busy={acting === 'clear'} onPress={() => void clearTable(table, visit)}>
          {t('clear_table')}
        </Task>
        {isMine && (
          <Task
            icon={Users}
            label={named(t('table_handover_single'))}
            onPress={() => visit.show({ name: 'handover', orderIds: [orderId] })}
          >
            {t('table_handover_single')}
          </Task>
        )}
      </div>
    </Dialog>
  );
}

interface TaskProps {
  icon: LucideIcon;
  label?: string;
  removes?: boolean;
  busy?: boolean;
  onPress: () => void;
  children: ReactNode;
}

const Task = ({ removes, ...button }: TaskProps) => <Button kind={removes ? 'remove' : 'secondary'} main {...button} />;
