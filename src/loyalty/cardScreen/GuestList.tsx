import { CreditCard } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { NotLoaded } from '../../ui/lists/NotLoaded.tsx';
import { usePulling } from '../../ui/lists/usePulling.ts';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { holderOf } from '../balanceAccounts.ts';
import type { CardList } from './cardList.ts';
import { cardMoney } from './cardMoney.ts';
import style from './GuestList.module.css';

interface Guest {
  id: string;
  firstName: string;
  lastName: string;
}

interface Props<Item extends Guest> {
  cards: Pick<CardList<Item>, 'store' | 'load'>;
  emptyText: string;
  /** Names what the list is of. */
  list: string;
  detailOf: (guest: Item) => string;
  centsOf: (guest: Item) => number;
  onPress: (guest: Item) => void;
}

/** Who has a card: two columns of names, as in a telephone book. */
export function GuestList<Item extends Guest>(props: Props<Item>) {
  const { cards, emptyText, list, detailOf, centsOf, onPress } = props;
  const { list: guests, known } = useStore(cards.store);
  const [refreshing, setRefreshing] = useState(false);
  const pulling = usePulling(() => {
    setRefreshing(true);
    void cards.load().then(() => setRefreshing(false));
  });
  if (known === 'not yet') return <Spinner large />;
  if (known === 'failed') return <NotLoaded icon={CreditCard} onRetry={() => void cards.load()} />;
  const news = refreshing && (
    <div className={style.news}>
      <Spinner />
    </div>
  );
  if (!guests.length)
    return (
      <div className={style.none} {...pulling}>
        {news}
        <EmptyState icon={CreditCard} title={emptyText} />
      </div>
    );
  return (
    <div className={style.list}>
      {news}
      <VirtualGrid
        items={guests}
        keyOf={({ id }) => id}
        list={list}
        columns={2}
        rowHeight={65}
        pulling={pulling}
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
