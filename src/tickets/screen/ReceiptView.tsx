import { Award, Gift, Printer, Ticket } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { ReceiptPreview } from '../../printing/preview/ReceiptPreview.tsx';
import type { ReceiptSettings } from '../../printing/receiptSettings.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { businessOnPaper } from '../slips.ts';
import { CertificateDialog } from './CertificateDialog.tsx';
import { GiftCardReprintDialog } from './GiftCardReprintDialog.tsx';
import style from './ReceiptView.module.css';
import { doGiftReceipt, doReprintReceipt } from './receiptPrints.ts';
import { TakeBack } from './TakeBack.tsx';

interface Props {
  receipt: OrderRecord;
  settings: ReceiptSettings | null;
  /** It was chosen among the finished ones, where a sale can be taken back. */
  isDone: boolean;
  onClose: () => void;
}

/** A receipt to look at, and what can be done with it. */
export function ReceiptView({ receipt, settings, isDone, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { isJewelry } = useBusinessMode();
  const [opened, setOpened] = useState<'certificate' | 'giftCards' | null>(null);
  const close = () => setOpened(null);
  const { name, address, phone } = businessOnPaper();
  const certifies = isJewelry && receipt.items?.some(({ productId }) => productId);
  return (
    <Dialog
      title={`${t('view')} — ${orderDisplayNumber(receipt)}`}
      size="wide"
      onClose={onClose}
      footer={
        <div className={style.buttons}>
          {isDone && <TakeBack receipt={receipt} onPress={onClose} />}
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
      <div className={style.paper}>
        <ReceiptPreview
          order={receipt}
          restaurantName={name || 'Restaurant'}
          restaurantAddress={address}
          restaurantPhone={phone}
          receiptSettings={settings}
        />
      </div>
      {opened === 'certificate' && <CertificateDialog receipt={receipt} onClose={close} />}
      {opened === 'giftCards' && <GiftCardReprintDialog receipt={receipt} onClose={close} />}
    </Dialog>
  );
}
