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
  onClose: () => void;
  onPrint: () => void;
  isPrinting?: boolean;
  /** Without it no gift receipt is offered. */
  onGiftPrint?: () => Promise<void>;
}

type PanelName = 'qr' | 'email';

/** Keeps what was fetched or typed in it while it is closed. */
function Panel({ open, children }: { open: boolean; children: ReactNode }) {
  const [wasOpen, setWasOpen] = useState(open);
  if (open && !wasOpen) setWasOpen(true);
  return (
    wasOpen && (
      <Activity mode={open ? 'visible' : 'hidden'}>
        <div className={style.panel}>{children}</div>
      </Activity>
    )
  );
}

/** Ends every sale: what to hand back, and the receipt in the form that the guest wants. */
export function ReceiptOptionsModal({
  orderId,
  changeCents,
  onClose,
  onPrint,
  isPrinting = false,
  onGiftPrint,
}: Props) {
  const t = useLanguageStore((state) => state.t);
  const [panel, setPanel] = useState<PanelName>();
  const opens = (name: PanelName) => ({
    on: panel === name,
    onPress: () => setPanel(panel === name ? undefined : name),
  });
  return (
    <SaleStep
      title={t('receipt_options_title')}
      onClose={onClose}
      top={
        <div className={style.options}>
          <Button icon={QrCode} {...opens('qr')}>
            {t('receipt_qr')}
          </Button>
          <Button icon={Mail} {...opens('email')}>
            {t('receipt_email')}
          </Button>
          <Button icon={Printer} busy={isPrinting} onPress={onPrint}>
            {t('receipt_print')}
          </Button>
          {onGiftPrint && (
            <WorkButton icon={Gift} work={onGiftPrint}>
              {t('gift_receipt_button')}
            </WorkButton>
          )}
          <OrderDisplayButton orderId={orderId} />
        </div>
      }
      next={
        <Button kind="primary" main wide onPress={onClose}>
          {t('receipt_done')}
        </Button>
      }
    >
      <Panel open={panel === 'qr'}>
        <QrReceipt orderId={orderId} />
      </Panel>
      <Panel open={panel === 'email'}>
        <EmailReceipt orderId={orderId} />
      </Panel>
      <SaleOutcome changeCents={changeCents} small={!!panel} />
    </SaleStep>
  );
}
