import clsx from 'clsx';
import { Check } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import { type OrderLine, type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import {
  buildSplitSelection,
  selectionTotalCents,
  splitPartGrossCents,
} from '../../service/orders/split/splitSelection.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Stepper } from '../../ui/fields/Stepper.tsx';
import { Money } from '../../ui/Money.tsx';
import { Notice } from '../../ui/Notice.tsx';
import style from './SplitBillDialog.module.css';
import { loadSplitPart } from './splitBill.ts';
import { payPart } from './splitRound.ts';
import { depositCentsOf, wholeBillOnly } from './wholeBillOnly.ts';

interface Props {
  /** Ask `maySplitBill` before. */
  ticket: OrderRecord;
  /** Where it was opened at its table, staff know it by that. */
  table?: string | undefined;
  /** Others have paid their parts, which stay paid when it closes. */
  goesOn?: boolean;
  onClose: () => void;
  /** The ticket is no longer what is shown here. */
  onOutdated: () => void;
  /** The part is in the cart. */
  onLoaded: () => void;
}

/** One guest says what he pays of a ticket. */
export function SplitBillDialog({ ticket, table, goesOn, onClose, onOutdated, onLoaded }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [chosen, setChosen] = useState<ReadonlyMap<number, number>>(new Map());
  const [busy, setBusy] = useState(false);
  const open = useRef(false);
  useEffect(() => {
    open.current = true;
    return () => {
      open.current = false;
    };
  }, []);

  const [depositCents, setDepositCents] = useState(0);
  useEffect(() => void depositCentsOf(ticket).then(setDepositCents), [ticket]);
  const lost = useMemo(() => wholeBillOnly(ticket, depositCents, t), [ticket, depositCents, t]);
  const name = table === undefined ? orderDisplayNumber(ticket) : `${t('table')} ${table}`;
  const lines = ticket.items ?? [];
  const part = buildSplitSelection(lines, chosen);
  const partCents = selectionTotalCents(lines, part);
  const choose = (index: number, units: number) => setChosen(new Map(chosen).set(index, units));

  const pay = async (paid: typeof part, togetherId?: string) => {
    setBusy(true);
    const end = await loadSplitPart(ticket, paid, () => open.current, name);
    if (!open.current) return;
    setBusy(false);
    if (end === 'stays') return;
    onClose();
    if (end !== 'loaded') return onOutdated();
    payPart(togetherId);
    onLoaded();
  };

  const payTogether = () =>
    pay(buildSplitSelection(lines, new Map(lines.map((line, at) => [at, line.quantity ?? 1]))), ticket.id);

  return (
    <Dialog
      title={`${t('split_bill')} — ${name}`}
      broad
      onClose={onClose}
      footer={
        <>
          <div className={style.sum}>
            <span>{t(table === undefined ? 'tickets_split_total_receipt' : 'table_total_label')}</span>
            <Money cents={ticket.totalCents ?? 0} />
            <b>{t('tickets_split_selection')}</b>
            <strong>
              <Money cents={partCents} />
            </strong>
          </div>
          <FormButtons
            label={`${t(table === undefined ? 'tickets_split_pay_print_btn' : 'checkout')} (${formatChf(partCents)})`}
            disabled={!part.length}
            busy={busy}
            onConfirm={() => pay(part)}
            onCancel={onClose}
            cancelLabel={goesOn ? t('close') : undefined}
          />
        </>
      }
    >
      <div className={style.bill}>
        <p>{table === undefined ? t('tickets_split_select_hint') : `${t('select_products')}:`}</p>
        {lost && (
          <div className={style.lost}>
            <Notice text={lost} />
            <Button disabled={busy} onPress={payTogether}>
              {t('split_payment')}
            </Button>
          </div>
        )}
        <ul className={style.parts}>
          {lines.map((line, index) => (
            <Part
              // biome-ignore lint/suspicious/noArrayIndexKey: the lines stay as they are while the dialog is open
              key={index}
              line={line}
              units={chosen.get(index) ?? 0}
              onChoose={(units) => choose(index, units)}
            />
          ))}
        </ul>
      </div>
    </Dialog>
  );
}

interface PartProps {
  line: OrderLine;
  /** How many of them this guest pays. */
  units: number;
  onChoose: (units: number) => void;
}

function Part({ line, units, onChoose }: PartProps) {
  const most = wholeCents(line.quantity);
  const isChosen = units > 0;
  const isGone = most <= 0;
  const toggle = () => onChoose(isChosen ? 0 : most);
  return (
    <li className={clsx(style.part, isChosen && style.chosen, isGone && style.gone)}>
      <button type="button" className={style.pick} aria-pressed={isChosen} disabled={isGone} onClick={toggle}>
        <b>{most}x</b>
        <span>{line.productName}</span>
        <Money cents={isChosen ? splitPartGrossCents(line, units) : lineGrossCents(line)} />
        {most <= 1 && <i className={style.mark}>{(isChosen || isGone) && <Check />}</i>}
      </button>
      {most > 1 && (
        <Stepper
          name={line.productName ?? ''}
          value={units}
          onLess={() => onChoose(Math.max(0, units - 1))}
          onMore={() => onChoose(Math.min(most, units + 1))}
          onType={(pieces) => onChoose(Math.min(most, pieces))}
        />
      )}
    </li>
  );
}
