import { Gift, Mail, Printer, QrCode } from 'lucide-react';
import { Activity, type ReactNode, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { EmailReceipt } from './EmailReceipt.tsx';
import { OrderDisplayButton } from './OrderDisplayButton.tsx';
import { QrReceipt } from './QrReceipt.tsx';
import style from './ReceiptOptionsModal.module.css';
import { SaleOutcome } from './SaleOutcome.tsx';
import { SaleStep } from './SaleStep.tsx';

interface Props {
  orderId: string;
  /** To hand back to the guest. */
  changeCents?: number | undefined;
  /** The bill is shared, and its next guest pays once this one is done. */
  othersPay?: boolean;
  onClose: () => void;
  onPrint: () => void;
  isPrinting?: boolean;
  /** Without it no gift receipt is offered. */
  onGiftPrint?: () => Promise<void>;
}

const TITLES = { choices: 'receipt_options_title', qr: 'receipt_qr', email: 'receipt_email' } as const;

/** Keeps what was fetched or typed in it while something else is open. */
function Kept({ open, children }: { open: boolean; children: ReactNode }) {
  const [wasOpen, setWasOpen] = useState(open);
  if (open && !wasOpen) setWasOpen(true);
  return wasOpen && <Activity mode={open ? 'visible' : 'hidden'}>{children}</Activity>;
}

/** Ends every sale: what to hand back, and the receipt in the form that the guest wants. */
export function ReceiptOptionsModal(props: Props) {
  const { orderId, changeCents, othersPay, onClose, onPrint, isPrinting = false, onGiftPrint } = props;
  const t = useLanguageStore((state) => state.t);
  const [open, setOpen] = useState<keyof typeof TITLES>('choices');
  const isOpened = open !== 'choices';
  return (
    <SaleStep
      title={t(TITLES[open])}
      onBack={isOpened ? () => setOpen('choices') : undefined}
      onSkip={onClose}
      next={
        <Button kind={othersPay ? 'primary' : 'secondary'} main onPress={onClose}>
          {t('receipt_done')}
        </Button>
      }
    >
      <SaleOutcome changeCents={changeCents} small={isOpened} />
      <Kept open={!isOpened}>
        <div className={style.choices}>
          <Button icon={Printer} busy={isPrinting} onPress={onPrint}>
            {t('receipt_print')}
          </Button>
          <div className={style.forms}>
            <Button stacked icon={QrCode} onPress={() => setOpen('qr')}>
              {t('receipt_qr')}
            </Button>
            <Button stacked icon={Mail} onPress={() => setOpen('email')}>
              {t('receipt_email')}
            </Button>
            {onGiftPrint && (
              <WorkButton stacked icon={Gift} work={onGiftPrint}>
                {t('gift_receipt_button')}
              </WorkButton>
            )}
          </div>
          <OrderDisplayButton orderId={orderId} />
        </div>
      </Kept>
      <Kept open={open === 'qr'}>
        <QrReceipt orderId={orderId} />
      </Kept>
      <Kept open={open === 'email'}>
        <EmailReceipt orderId={orderId} />
      </Kept>
    </SaleStep>
  );
}
