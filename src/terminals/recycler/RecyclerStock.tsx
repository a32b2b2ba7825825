import { useLanguageStore } from '../../i18n/languageStore.ts';
import { CURRENCY, formatChf, formatFrancs } from '../../money.ts';
import { Card } from '../../ui/Card.tsx';
import { Notice } from '../../ui/Notice.tsx';
import style from './CashRecyclerScreen.module.css';
import type { DenominationMap } from './recyclerInventory.ts';

/** "CHF 20", "CHF 0.50". */
const valueText = (valueCents: number): string =>
  `${CURRENCY} ${valueCents < 100 ? formatFrancs(valueCents) : valueCents / 100}`;

interface Pieces {
  name: string;
  count: number;
  amountCents: number;
}

const PiecesTable = ({ pieces }: { pieces: Pieces[] }) => (
  <table className={style.pieces}>
    <tbody>
      {pieces.map(({ name, count, amountCents }) => (
        <tr key={name}>
          <th scope="row">{name}</th>
          <td>{count} ×</td>
          <td>{formatChf(amountCents)}</td>
        </tr>
      ))}
    </tbody>
  </table>
);

/** The machine's notes and coins, highest value first, and what the register does not know. */
export function RecyclerStock({ level }: { level: DenominationMap }) {
  const t = useLanguageStore((state) => state.t);
  const named = (values: DenominationMap['notes']) =>
    values.map(({ valueCents, ...pieces }) => ({ name: valueText(valueCents), ...pieces }));
  return (
    <div className={style.cards}>
      <Card title={t('cashrecycler_stock_notes')}>
        <PiecesTable pieces={named(level.notes)} />
      </Card>
      <Card title={t('cashrecycler_stock_coins')}>
        <PiecesTable pieces={named(level.coins)} />
      </Card>
      {level.unmapped.length > 0 && (
        <Card title={t('cashrecycler_stock_unmapped')}>
          <PiecesTable pieces={level.unmapped.map(({ key, ...pieces }) => ({ name: key, ...pieces }))} />
          <Notice text={t('cashrecycler_stock_unmapped_hint')} />
        </Card>
      )}
    </div>
  );
}
