import { CreditCard } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { holderOf } from '../balanceAccounts.ts';
import type { CustomerCardTab } from '../customerCardTabs.ts';
import { CardLog, CardWorth, Known, LogLine, Whose } from './CardDetail.tsx';
import { PinEntry } from './PinEntry.tsx';
import { openFor } from './tabAge.ts';
import type { TabsVisit } from './tabsVisit.ts';

interface Props {
  tab: CustomerCardTab;
  visit: TabsVisit;
}

/** What a guest has run up on a card. */
export function TabDetail({ tab, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const busy = useStore(visit.cards.store, (state) => state.busy);
  const mayWriteOff = useAuthStore((state) => state.hasPermission('pos.tab_writeoff'));
  const close = () => visit.show(null);
  return (
    <Dialog
      title={holderOf(tab)}
      subtitle={`${t('cc_card')} ${tab.cardUid} · ${t('cc_since')} ${openFor(tab)}`}
      size="frame"
      onClose={close}
    >
      <CardLog>
        {tab.orders.length ? (
          <ul>
            {tab.orders.map(({ id, ticketNumber, orderNumber, itemCount, totalCents }) => (
              <LogLine
                key={id}
                what={ticketNumber || orderNumber}
                after={` · ${itemCount} ${t('cc_items', { count: itemCount })}`}
                amount={formatChf(totalCents)}
              />
            ))}
          </ul>
        ) : (
          <p>{t('cc_err_empty')}</p>
        )}
      </CardLog>
      <CardWorth
        label={t('total')}
        cents={tab.totalCents}
        rarely={
          mayWriteOff && (
            <Button kind="remove" onPress={() => visit.startWriteOff(true)}>
              {t('cc_write_off')}
            </Button>
          )
        }
        next={
          <>
            <Button main onPress={close}>
              {t('close')}
            </Button>
            <Button kind="primary" main icon={CreditCard} busy={busy} onPress={() => visit.bill(tab)}>
              {t('cc_bill')}
            </Button>
          </>
        }
      />
    </Dialog>
  );
}

/** The guest will not pay any more: whoever may gives up what is open. */
export function WriteOffDialog({ tab, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const busy = useStore(visit.cards.store, (state) => state.busy);
  const [reason, setReason] = useState('');
  const [pin, setPin] = useState('');
  const close = () => {
    if (!busy) visit.startWriteOff(false);
  };
  return (
    <Dialog title={t('cc_write_off')} size="frame" onClose={close}>
      <Known>
        <Whose
          name={holderOf(tab)}
          amount={formatChf(tab.totalCents)}
          detail={`${tab.orderCount} ${t('cc_receipts', { count: tab.orderCount })}`}
        />
        <Notice tone="danger" text={t('cc_write_off_warning')} />
        <Field label={t('cc_reason')}>
          <TextInput value={reason} onChange={setReason} autoFocus />
        </Field>
      </Known>
      <PinEntry
        pin={pin}
        onChange={setPin}
        label={t('cc_write_off_confirm')}
        danger
        busy={busy}
        autoFocus={false}
        onCancel={close}
        onConfirm={() => void visit.writeOff(reason, pin)}
      />
    </Dialog>
  );
}
