import { CreditCard } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after } from '../../platform/clock.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { CodeEntry } from '../CodeEntry.tsx';
import { useLatest } from '../useLatest.ts';
import { useNextCode } from '../useNextCode.ts';
import style from './PunchCardRedeemModal.module.css';
import { findPunchCard, type PunchCard, remainingOf, stampPunchCard } from './punchCard.ts';

/** So long after a stamp the button takes no tap: the second one of a double tap would cost the guest a unit. */
const DOUBLE_TAP_MS = 500;

interface CardViewProps {
  card: PunchCard;
  onOther: () => void;
  onClose: () => void;
}

function CardView({ card, onOther, onClose }: CardViewProps) {
  const t = useLanguageStore((state) => state.t);
  const ask = useLatest();
  useNextCode(onOther);
  const [remaining, setRemaining] = useState(remainingOf(card));
  const [stamped, setStamped] = useState(false);
  const [pausing, setPausing] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const stamping = useRef(false);
  const [busy, setBusy] = useState(false);
  useEffect(() => (pausing ? after(DOUBLE_TAP_MS, () => setPausing(false)) : undefined), [pausing]);

  async function stamp() {
    if (stamping.current) return;
    stamping.current = true;
    const isWanted = ask();
    setBusy(true);
    setError(null);
    const left = await stampPunchCard({ ...card, remaining }, isWanted);
    stamping.current = false;
    if (!isWanted()) return;
    setBusy(false);
    if (typeof left === 'string') return setError(t(left));
    setRemaining(left);
    setStamped(true);
    setPausing(true);
  }

  const unitsLeft = t('punch_card_remaining', { x: remaining, n: card.totalUses || remaining });
  return (
    <Dialog
      title={t('punch_card_redeem')}
      icon={CreditCard}
      size="code"
      cancels
      onClose={onClose}
      footer={
        <>
          <Button main onPress={onOther}>
            {t('punch_card_other_code')}
          </Button>
          <Button
            kind={stamped ? 'secondary' : 'primary'}
            main
            busy={busy}
            disabled={remaining <= 0 || pausing}
            onPress={stamp}
          >
            {t('punch_card_stamp')}
          </Button>
        </>
      }
    >
      <div className={style.card}>
        <strong>{card.label || card.code}</strong>
        <span>{card.customerName}</span>
        <b>{unitsLeft}</b>
      </div>
      <div className={style.said} role="status">
        {error && <Notice tone="danger" text={error} />}
        {stamped && !error && <Notice tone="success" text={`${t('punch_card_stamped')} — ${unitsLeft}`} />}
      </div>
    </Dialog>
  );
}

function RedeemDialog({ onClose }: { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const ask = useLatest();
  const [code, setCode] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [card, setCard] = useState<PunchCard | null>(null);

  async function search() {
    if (!code) return;
    const isWanted = ask();
    setBusy(true);
    setError(null);
    const found = await findPunchCard(code);
    if (!isWanted()) return;
    setBusy(false);
    if (typeof found === 'string') setError(t(found));
    else setCard(found);
  }
  const type = (typed: string) => {
    setCode(typed);
    setError(null);
  };

  if (card)
    return (
      <CardView
        card={card}
        onOther={() => {
          setCard(null);
          type('');
        }}
        onClose={onClose}
      />
    );
  return (
    <Dialog title={t('punch_card_redeem')} icon={CreditCard} size="code" cancels onClose={onClose}>
      <CodeEntry
        label={t('punch_card_code')}
        placeholder="PC-XXXXXX"
        code={code}
        onChange={type}
        action={t('punch_card_search_btn')}
        busy={busy}
        onEnter={search}
        error={error}
      />
    </Dialog>
  );
}

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Takes one unit off a guest's punch card for each visit. */
export const PunchCardRedeemModal = ({ visible, onClose }: Props) => visible && <RedeemDialog onClose={onClose} />;
