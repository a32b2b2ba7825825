import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { usePaymentStore } from '../paying/paymentStore.ts';
import { cancelCashRecyclerPay } from './cashRecyclerPay.ts';
import style from './RecyclerOverlay.module.css';
import { useRecyclerPayment } from './recyclerPaymentStore.ts';

function Progress({ dueCents, paidCents }: { dueCents: number; paidCents: number }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <>
      <p className={style.open}>
        {t('cashrecycler_progress_open')}
        <strong>{formatChf(Math.max(0, dueCents - paidCents))}</strong>
      </p>
      <progress className={style.bar} max={dueCents} value={Math.min(paidCents, dueCents)} aria-hidden />
      <p className={style.both}>
        <span className={style.in}>
          {t('cashrecycler_inserted')} {formatChf(paidCents)}
        </span>
        <span className={style.due}>
          {t('cashrecycler_due')}: {formatChf(dueCents)}
        </span>
      </p>
    </>
  );
}

/** What the machine does and what is still missing, to be read from two steps away. Nothing but its key closes it. */
export function RecyclerOverlay() {
  const t = useLanguageStore((state) => state.t);
  const statusText = usePaymentStore((state) => state.statusText);
  const { recyclerBusy, progress, isPaid } = useRecyclerPayment();
  if (!recyclerBusy) return null;
  return (
    <Modal label={t('cashrecycler_pay')} className={style.overlay}>
      <div className={style.now}>
        <Spinner large />
        <span role="status">{statusText || t('cashrecycler_processing')}</span>
      </div>
      <div className={style.amounts}>{progress && <Progress {...progress} />}</div>
      <Button main disabled={isPaid} onPress={cancelCashRecyclerPay}>
        {t('cashrecycler_cancel')}
      </Button>
    </Modal>
  );
}
