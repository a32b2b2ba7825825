import clsx from 'clsx';
import { Bike, PhoneIncoming, ShoppingBag, Utensils, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import type { FulfillmentType } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { PosContactForm } from '../form/PosContactForm.tsx';
import { CallerDetails } from './CallerDetails.tsx';
import style from './CallerPopup.module.css';
import {
  closeCallerCard,
  closeCallerForm,
  openCallerCard,
  openCallerForm,
  showSavedContact,
  useCallerCard,
} from './callerCard.ts';
import { beginOrder, offeredTypes, startOrder } from './callerOrder.ts';
import { type CallerRecord, callerName } from './callerRecord.ts';
import { useSettling } from './useSettling.ts';

interface Props {
  /** The upper part of its place shows what a guest gets back. */
  belowChange: boolean;
  /** Somebody takes the caller's order. */
  onNavigateToPOS: () => void;
}

/** A card in the upper right corner of the shell, above the kitchen's, for whoever calls. */
export function CallerPopup({ belowChange, onNavigateToPOS }: Props) {
  const { record, call, isChoosing, isFormOpen } = useCallerCard();
  const place = useRef<HTMLDivElement>(null);
  const isSettling = useSettling(place, record && `${call} ${record.known} ${isChoosing}`);
  useEffect(() => openCallerCard(), []);
  return (
    <>
      <div
        ref={place}
        className={clsx(style.place, belowChange && style.below, isSettling && style.settling)}
        role="status"
      >
        {record && <Card record={record} isChoosing={isChoosing} onStarted={onNavigateToPOS} />}
      </div>
      {record && (
        <PosContactForm
          visible={isFormOpen}
          phone={record.phone}
          onCancel={closeCallerForm}
          onSaved={(contact, isOpen) => showSavedContact(record, contact, isOpen)}
        />
      )}
    </>
  );
}

function Card({ record, isChoosing, onStarted }: { record: CallerRecord; isChoosing: boolean; onStarted: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { known, matched, phone, contact } = record;
  const name = callerName(record);
  return (
    <section className={style.card} aria-label={t('caller_incoming')}>
      <header>
        <PhoneIncoming />
        <span>{t('caller_incoming')}</span>
        {known && <Badge text={t(matched === 'follower' ? 'caller_badge_follower' : 'caller_badge_contact')} />}
        <IconButton icon={X} label={t('cancel')} quiet onPress={closeCallerCard} />
      </header>
      {!known && <p className={style.where}>{t('caller_unknown')}</p>}
      <p className={clsx(style.name, name.length > 30 ? style.longer : name.length > 22 && style.long)}>{name}</p>
      {known && (
        <p className={style.where}>
          <b>{phone}</b>
          <span>{contact.city}</span>
        </p>
      )}
      <div className={style.next}>
        <NextStep record={record} isChoosing={isChoosing} onStarted={onStarted} />
      </div>
      {known && <CallerDetails record={record} />}
    </section>
  );
}

const TYPES = {
  DINE_IN: { icon: Utensils, labelKey: 'dine_in' },
  PICKUP: { icon: ShoppingBag, labelKey: 'pickup' },
  DELIVERY: { icon: Bike, labelKey: 'delivery' },
} satisfies Record<FulfillmentType, object>;

function NextStep({
  record,
  isChoosing,
  onStarted,
}: {
  record: CallerRecord;
  isChoosing: boolean;
  onStarted: () => void;
}) {
  const t = useLanguageStore((state) => state.t);
  const types = offeredTypes(useBusinessMode());
  // While something is being sold, the bright key is the one that takes the money.
  const kind = useCartStore(({ items }) => (items.length ? 'soft' : 'primary'));
  if (isChoosing)
    return types.map((type) => (
      <Button key={type} icon={TYPES[type].icon} onPress={() => void startOrder(record, type, onStarted)}>
        {t(TYPES[type].labelKey)}
      </Button>
    ));
  // Each button is one of its own: the form that another call closes gives the focus back to nothing but its own.
  if (!record.known)
    return (
      <Button key="save" kind={kind} onPress={openCallerForm}>
        {t('caller_save_contact')}
      </Button>
    );
  return (
    <Button key="order" kind={kind} onPress={() => void beginOrder(record, types, onStarted)}>
      {t('caller_start_order')}
    </Button>
  );
}
