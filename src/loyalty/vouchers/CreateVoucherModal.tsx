import { CircleCheck, Ticket } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintDate, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { CURRENCY, formatChf } from '../../money.ts';
import { validTime } from '../../printing/receiptRules.ts';
import type { GiftCardMeta } from '../../shop/products/voucherRecords.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { SumEntry } from '../../ui/fields/SumEntry.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import style from '../CardForm.module.css';
import { recoverByHand, usePendingGiftCardStore } from '../soldCards/pendingGiftCardStore.ts';
import { sellGiftCard } from '../soldCards/sellCard.ts';
import { createCoupon, printCoupon, readVoucherValue, type VoucherKind } from './newVoucher.ts';
import type { VoucherRecord } from './voucherPaper.ts';

const EXPIRIES: { months: GiftCardMeta['expiryMonths']; label: string }[] = [
  { months: 3, label: 'voucher_expiry_3m' },
  { months: 6, label: 'voucher_expiry_6m' },
  { months: 12, label: 'voucher_expiry_12m' },
  { months: null, label: 'voucher_expiry_none' },
];

/** Gift cards that were paid and still have no code. */
function PendingCodes() {
  const t = useLanguageStore((state) => state.t);
  const { pending, running } = usePendingGiftCardStore();
  if (!pending.length) return null;
  return (
    <div className={style.pending}>
      <span>{t('voucher_pending_hint', { count: pending.length })}</span>
      <Button busy={running} onPress={recoverByHand}>
        {t('voucher_pending_recover')}
      </Button>
    </div>
  );
}

interface FormProps {
  onCreated: (voucher: VoucherRecord) => void;
  onClose: () => void;
}

function VoucherForm({ onCreated, onClose }: FormProps) {
  const t = useLanguageStore((state) => state.t);
  const [kind, setKind] = useState<VoucherKind>('PERCENTAGE');
  const [text, setText] = useState('');
  const [expiryMonths, setExpiryMonths] = useState<GiftCardMeta['expiryMonths']>(6);
  const [description, setDescription] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const isCoupon = kind === 'PERCENTAGE';

  async function create() {
    setBusy(true);
    const created = await createCoupon({ text, expiryMonths, description: description.trim() });
    setBusy(false);
    if (typeof created === 'string') setError(created);
    else onCreated(created);
  }

  function confirm() {
    if (busy || !text) return;
    setError(null);
    if (isCoupon) return void create();
    const value = readVoucherValue(kind, text);
    if (typeof value === 'string') setError(t(value));
    else if (sellGiftCard(value, { expiryMonths, description: description.trim() || null })) onClose();
  }

  return (
    <>
      <div className={style.about}>
        <Segments
          items={[
            { key: 'PERCENTAGE', label: t('voucher_type_percent') },
            { key: 'FIXED_AMOUNT', label: t('voucher_type_giftcard_sale') },
          ]}
          value={kind}
          onChange={(chosen) => {
            setKind(chosen);
            setError(null);
          }}
        />
        <Field label={t('voucher_expiry')}>
          <div className={style.choices}>
            {EXPIRIES.map(({ months, label }) => (
              <Choice
                key={label}
                label={t(label)}
                chosen={months === expiryMonths}
                onPress={() => setExpiryMonths(months)}
              />
            ))}
          </div>
        </Field>
        <Field label={t('voucher_description')}>
          <TextInput value={description} onChange={setDescription} placeholder={t('voucher_description')} />
        </Field>
        {error && <ErrorText text={error} />}
        {!isCoupon && <p className={style.hint}>{t('voucher_giftcard_sale_hint')}</p>}
        <PendingCodes />
      </div>
      <SumEntry
        label={t('voucher_value')}
        value={text}
        onChange={(typed) => {
          setText(typed);
          setError(null);
        }}
        placeholder={t('example', { value: isCoupon ? '10' : '20.00' })}
        frame={(field) => (
          <div className={style.worth}>
            {field}
            <small>{isCoupon ? '%' : CURRENCY}</small>
          </div>
        )}
        onEnter={confirm}
      >
        <Button kind="primary" main wide busy={busy} disabled={!text} onPress={confirm}>
          {t(isCoupon ? 'create_voucher' : 'voucher_to_cart')}
        </Button>
      </SumEntry>
    </>
  );
}

function NewCoupon({ voucher, onClose }: { voucher: VoucherRecord; onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { code, type, discountValue, expiresAt } = voucher;
  const validUntil = validTime(expiresAt);
  return (
    <>
      <div className={style.made}>
        <CircleCheck />
        <p>{t('voucher_created')}</p>
        <output className={style.code} aria-label={`${t('voucher_code')}: ${code}`}>
          {code}
        </output>
      </div>
      <div className={style.value}>
        <div>
          <strong>{type === 'PERCENTAGE' ? `${discountValue}%` : formatChf(discountValue)}</strong>
          {validUntil && <span>{`${t('voucher_valid_until')}: ${formatPrintDate(validUntil, PAPER_LOCALE)}`}</span>}
        </div>
        <div className={style.next}>
          <Button main onPress={onClose}>
            {t('voucher_done')}
          </Button>
          <WorkButton kind="primary" main work={() => printCoupon(voucher)}>
            {t('print_receipt')}
          </WorkButton>
        </div>
      </div>
    </>
  );
}

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Makes a coupon, or sells a gift card. */
export function CreateVoucherModal({ visible, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  // A coupon that arrives after closing shows at the next opening: nobody else has seen its code.
  const [created, setCreated] = useState<VoucherRecord | null>(null);
  useEffect(() => {
    if (visible) void usePendingGiftCardStore.getState().refresh();
  }, [visible]);
  if (!visible) return null;
  const close = () => {
    setCreated(null);
    onClose();
  };
  return (
    <Dialog title={t('create_voucher')} icon={Ticket} size="entry" cancels onClose={close}>
      {created ? (
        <NewCoupon voucher={created} onClose={close} />
      ) : (
        <VoucherForm onCreated={setCreated} onClose={close} />
      )}
    </Dialog>
  );
}
