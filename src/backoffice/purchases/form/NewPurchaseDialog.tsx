import clsx from 'clsx';
import { Plus } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import type { MetalPrices } from '../purchase.ts';
import { ItemCard } from './ItemCard.tsx';
import style from './NewPurchaseDialog.module.css';
import { PayoutFields } from './PayoutFields.tsx';
import type { PurchaseDraft } from './purchaseDraft.ts';
import { SellerFields } from './SellerFields.tsx';

interface Props {
  draft: PurchaseDraft;
  metalPrices: MetalPrices | null;
  onClose: () => void;
}

/** Somebody sells old gold: who, what, and how the money goes out. The work runs from left to right. */
export function NewPurchaseDialog({ draft, metalPrices, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { rows, busy, isUnclear } = useStore(draft.store);
  const isLocked = busy || isUnclear;
  return (
    <Dialog title={t('purchase_new')} size="screen" onClose={onClose}>
      <div className={style.panes}>
        <section className={clsx(isUnclear && style.sent)} inert={isLocked}>
          <SellerFields draft={draft} metalPrices={metalPrices} />
        </section>
        <section
          className={clsx(style.items, isUnclear && style.sent)}
          inert={isLocked}
          aria-label={t('purchase_items')}
        >
          {rows.map((row, index) => (
            <ItemCard
              key={row.key}
              row={row}
              number={index + 1}
              draft={draft}
              metalPrices={metalPrices}
              isOnly={rows.length === 1}
            />
          ))}
          <Button icon={Plus} main onPress={draft.addRow}>
            {t('purchase_add_item')}
          </Button>
        </section>
        <section className={style.payout}>
          <PayoutFields draft={draft} metalPrices={metalPrices} isLocked={isLocked} />
        </section>
      </div>
    </Dialog>
  );
}
