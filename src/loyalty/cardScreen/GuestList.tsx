import { CreditCard } from 'lucide-react';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { holderOf } from '../balanceAccounts.ts';
import { cardMoney } from './cardMoney.ts';
import style from './GuestList.module.css';

interface Guest {
  id: string;
  firstName: string;
  lastName: string;
}

interface Props<Item extends Guest> {
  guests: readonly Item[];
  loading: boolean;
  emptyText: string;
  /** Names what the list is of. */
  list: string;
  detailOf: (guest: Item) => string;
  centsOf: (guest: Item) => number;
  onPress: (guest: Item) => void;
}

/** Who has a card: two columns of names, as in a telephone book. */
export function GuestList<Item extends Guest>(props: Props<Item>) {
  const { guests, loading, emptyText, list, detailOf, centsOf, onPress } = props;
  if (!guests.length) return loading ? <Spinner large /> : <EmptyState icon={CreditCard} title={emptyText} />;
  return (
    <div className={style.list}>
      <VirtualGrid
        items={guests}
        keyOf={({ id }) => id}
        list={list}
        columns={2}
        rowHeight={65}
        render={(guest) => (
          <button type="button" className={style.guest} onClick={() => onPress(guest)}>
            <span className={style.text}>
              <strong>{holderOf(guest)}</strong>
              <span>{detailOf(guest)}</span>
            </span>
            <b className={centsOf(guest) < 0 ? style.owing : undefined}>{cardMoney(centsOf(guest))}</b>
          </button>
        )}
      />
    </div>
  );
}
