import { Printer } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { JobDialog, JobMoney, JobPapers } from '../jobs/JobDialog.tsx';
import style from './PurchaseDialog.module.css';
import {
  idTypeKey,
  metalKey,
  moneyText,
  type Purchase,
  type PurchaseItem,
  payoutKey,
  sellerAddressOf,
} from './purchase.ts';

interface Props {
  purchase: Purchase;
  currency: string;
  onPrint: () => Promise<void>;
  /** Somebody wants to cancel it, and will be asked why. */
  onCancel: () => void;
  onClose: () => void;
}

/** All about one purchase: whose gold it was, what it was worth, and its paper. */
export function PurchaseDialog({ purchase, currency, onPrint, onCancel, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { purchaseNumber, status, totalCents, payoutMethod, payoutIban, cancelReason, items, notes } = purchase;
  const cancelled = [t('purchase_status_cancelled'), cancelReason].filter(Boolean).join(' — ');
  return (
    <JobDialog
      number={purchaseNumber}
      money={
        <div className={style.payout}>
          <JobMoney
            rows={[{ label: t('purchase_total_payout'), amount: moneyText(totalCents, currency), tone: 'main' }]}
          />
          <p>{payoutMethod === 'CASH' ? t(payoutKey(payoutMethod)) : `${t(payoutKey(payoutMethod))} ${payoutIban}`}</p>
        </div>
      }
      steps={
        <JobPapers>
          {status === 'PAID' && (
            <Button kind="remove" onPress={onCancel}>
              {t('purchase_cancel')}
            </Button>
          )}
          <WorkButton icon={Printer} work={onPrint}>
            {t('purchase_print')}
          </WorkButton>
        </JobPapers>
      }
      state={status}
      onClose={onClose}
    >
      <div className={style.purchase}>
        {status === 'CANCELLED' && <Notice tone="danger" text={cancelled} />}
        <Seller purchase={purchase} />
        <section>
          <h3>{t('purchase_items')}</h3>
          <ul>
            {items.map((item, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: what is booked never changes
              <Item key={index} item={item} currency={currency} />
            ))}
          </ul>
        </section>
        {notes && <p>{notes}</p>}
      </div>
    </JobDialog>
  );
}

function Seller({ purchase }: { purchase: Purchase }) {
  const t = useLanguageStore((state) => state.t);
  const { sellerName, sellerIdType, sellerIdNumber, idVerified } = purchase;
  const verified = t(idVerified ? 'purchase_id_verified' : 'purchase_id_not_verified');
  return (
    <section>
      <h3>{t('purchase_seller')}</h3>
      <p className={style.name}>{sellerName}</p>
      <p className={style.detail}>{sellerAddressOf(purchase)}</p>
      {sellerIdType && (
        <p className={style.detail}>
          {t(idTypeKey(sellerIdType))} {sellerIdNumber} · {verified}
        </p>
      )}
    </section>
  );
}

function Item({ item, currency }: { item: PurchaseItem; currency: string }) {
  const t = useLanguageStore((state) => state.t);
  const { description, metal, fineness, grossGrams, fineGrams, amountCents } = item;
  const fine = `${t('purchase_fine_short')} ${fineGrams.toFixed(3)} g`;
  return (
    <li>
      <b>{description}</b>
      <b className={style.amount}>{moneyText(amountCents, currency)}</b>
      <small>{[`${t(metalKey(metal))} ${fineness}`, `${grossGrams.toFixed(2)} g`, fine].join(' · ')}</small>
    </li>
  );
}
