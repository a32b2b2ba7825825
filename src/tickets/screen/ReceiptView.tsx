import { Award, Gift, Printer, Ticket } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { ReceiptSettings } from '../../printing/receiptSettings.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Money } from '../../ui/Money.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { CertificateDialog } from './CertificateDialog.tsx';
import { GiftCardReprintDialog } from './GiftCardReprintDialog.tsx';
import style from './ReceiptView.module.css';
import { doGiftReceipt, doReprintReceipt } from './receiptPrints.ts';

interface Props {
  receipt: OrderRecord;
  settings: ReceiptSettings | null;
  onClose: () => void;
}

/** A receipt to look at, and what can be printed or sent of it. */
export function ReceiptView({ receipt, settings, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { isJewelry } = useBusinessMode();
  const [opened, setOpened] = useState<'certificate' | 'giftCards' | null>(null);
  const close = () => setOpened(null);
  const certifies = isJewelry && receipt.items?.some(({ productId }) => productId);
  return (
    <Dialog
      title={`${t('view')} — ${orderDisplayNumber(receipt)}`}
      size="wide"
      onClose={onClose}
      footer={
        <div className={style.buttons}>
          {receipt.hasGiftCardSale && (
            <Button icon={Ticket} onPress={() => setOpened('giftCards')}>
              {t('giftcard_reprint_button')}
            </Button>
          )}
          {certifies && (
            <Button icon={Award} onPress={() => setOpened('certificate')}>
              {t('cert_button')}
            </Button>
          )}
          <WorkButton icon={Gift} work={() => doGiftReceipt(receipt, settings)}>
            {t('gift_receipt_button')}
          </WorkButton>
          <WorkButton icon={Printer} work={() => doReprintReceipt(receipt, settings)}>
            {t('order_reprint')}
          </WorkButton>
        </div>
      }
    >
      <ul className={style.lines}>
        {receipt.items?.map((line, at) => (
          <li key={line.id ?? at}>
            <span>{`${line.quantity}x ${line.productName}`}</span>
            <Money cents={lineGrossCents(line)} />
          </li>
        ))}
      </ul>
      {opened === 'certificate' && <CertificateDialog receipt={receipt} onClose={close} />}
      {opened === 'giftCards' && <GiftCardReprintDialog receipt={receipt} onClose={close} />}
    </Dialog>
  );
}
