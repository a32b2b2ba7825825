import { CircleCheck, Ticket } from 'lucide-react';
import { useState } from 'react';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { CodeEntry } from '../CodeEntry.tsx';
import { useLatest } from '../useLatest.ts';
import { useNextCode } from '../useNextCode.ts';
import { type LockReason, redeemVoucher, validateVoucher } from './redeemVoucher.ts';
import style from './VoucherModal.module.css';
import { type ValidatedVoucher, voucherRemainingAfter } from './validatedVoucher.ts';

function kindOf({ type, discountPercent }: ValidatedVoucher, t: Translate): string {
  if (type === 'PERCENTAGE') return discountPercent ? `${discountPercent} %` : t('voucher_type_percent');
  return t(type === 'FREE_SHIPPING' ? 'voucher_type_free_shipping' : 'voucher_type_fixed_amount');
}

/** What the voucher is worth for this sale. */
function Worth({ voucher, onOther }: { voucher: ValidatedVoucher; onOther: () => void }) {
  const t = useLanguageStore((state) => state.t);
  useNextCode(onOther);
  const { code, description, discountCents } = voucher;
  const remainingCents = voucherRemainingAfter(voucher);
  return (
    <>
      <div className={style.valid}>
        <CircleCheck />
        <div>
          <small>{t('voucher_valid')}</small>
          <strong>{code}</strong>
          {description && <p>{description}</p>}
        </div>
      </div>
      <dl className={style.worth}>
        <div>
          <dt>{t('voucher_detail_type')}</dt>
          <dd>{kindOf(voucher, t)}</dd>
        </div>
        <div>
          <dt>{t('discount')}</dt>
          <dd className={style.off}>{`– ${formatChf(discountCents)}`}</dd>
        </div>
        {remainingCents !== null && (
          <div>
            <dt>{t('voucher_remaining_after')}</dt>
            <dd className={style.rest}>{formatChf(remainingCents)}</dd>
          </div>
        )}
      </dl>
    </>
  );
}

interface Props {
  onClose: () => void;
  /** Asked together with the cart before the voucher is applied. */
  applyLockReason?: LockReason;
}

function VoucherDialog({ onClose, applyLockReason }: Props) {
  const t = useLanguageStore((state) => state.t);
  const ask = useLatest();
  const [code, setCode] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [voucher, setVoucher] = useState<ValidatedVoucher | null>(null);

  async function validate() {
    if (!code) return setError(t('voucher_code_missing'));
    const isWanted = ask();
    setBusy(true);
    setError(null);
    const found = await validateVoucher(code);
    if (!isWanted()) return;
    setBusy(false);
    if (typeof found === 'string') setError(t(found));
    else setVoucher(found);
  }

  async function apply() {
    if (!voucher) return;
    const isWanted = ask();
    setBusy(true);
    await redeemVoucher(voucher, { lockReason: applyLockReason, isWanted, onApplied: onClose });
    if (isWanted()) setBusy(false);
  }

  function askOther() {
    ask(); // what is still being checked no longer counts
    setBusy(false);
    setVoucher(null);
  }

  const footer = voucher && (
    <>
      <Button main onPress={askOther}>
        {t('voucher_other_code')}
      </Button>
      <Button kind="primary" main busy={busy} onPress={apply}>
        {t('voucher_apply')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('voucher')} icon={Ticket} size="code" footer={footer} onClose={onClose}>
      {voucher ? (
        <Worth voucher={voucher} onOther={askOther} />
      ) : (
        <CodeEntry
          label={t('voucher_code')}
          placeholder={t('example', { value: 'SOMMER2026' })}
          code={code}
          onChange={(typed) => {
            setCode(typed);
            setError(null);
          }}
          action={t('voucher_redeem_btn')}
          busy={busy}
          onEnter={validate}
          error={error}
        >
          <p className={style.hint}>{t('voucher_input_hint')}</p>
        </CodeEntry>
      )}
    </Dialog>
  );
}

/** Takes a voucher's code and applies it to the cart. */
export const VoucherModal = ({ visible, ...props }: Props & { visible: boolean }) =>
  visible && <VoucherDialog {...props} />;
