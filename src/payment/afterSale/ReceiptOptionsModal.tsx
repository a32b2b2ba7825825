import clsx from 'clsx';
import { CircleCheck } from 'lucide-react';
import { Activity, type ReactNode, useState } from 'react';
import { formatChf } from '../../cart/money.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/Dialog.tsx';
import { EmptyState } from '../../ui/EmptyState.tsx';
import { EmailReceipt } from './EmailReceipt.tsx';
import { OrderDisplayButton } from './OrderDisplayButton.tsx';
import { QrReceipt } from './QrReceipt.tsx';
import style from './ReceiptOptionsModal.module.css';

interface Props {
  orderId: string;
  /** To hand back to the guest. */
  changeCents?: number | undefined;
  onClose: () => void;
  onPrint: () => void;
  /** Without it no gift receipt is offered. */
  onGiftPrint?: () => void;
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
export function ReceiptOptionsModal({ orderId, changeCents = 0, onClose, onPrint, onGiftPrint }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [panel, setPanel] = useState<PanelName>();
  const opens = (name: PanelName) => ({
    on: panel === name,
    onPress: () => setPanel(panel === name ? undefined : name),
  });
  return (
    <Dialog title={t('receipt_options_title')} onClose={onClose}>
      <div className={style.all}>
        <div className={style.options}>
          <Button {...opens('qr')}>📱 {t('receipt_qr')}</Button>
          <Button {...opens('email')}>✉️ {t('receipt_email')}</Button>
          <Button onPress={onPrint}>🖨️ {t('receipt_print')}</Button>
          {onGiftPrint && <Button onPress={onGiftPrint}>🎁 {t('gift_receipt_button')}</Button>}
          <OrderDisplayButton orderId={orderId} />
        </div>
        <div className={style.middle}>
          <Panel open={panel === 'qr'}>
            <QrReceipt orderId={orderId} />
          </Panel>
          <Panel open={panel === 'email'}>
            <EmailReceipt orderId={orderId} />
          </Panel>
          {changeCents > 0 && (
            <p className={clsx(style.change, !panel && style.alone)}>
              {t('change')} <b>{formatChf(changeCents)}</b>
            </p>
          )}
          {!panel && changeCents <= 0 && <EmptyState icon={CircleCheck} title={t('receipt_thank_you')} />}
        </div>
        <Button kind="primary" main wide onPress={onClose}>
          {t('receipt_done')}
        </Button>
      </div>
    </Dialog>
  );
}
