import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { Money } from '../../ui/Money.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { ServedBy } from '../look/ServedBy.tsx';
import { TableMark, tableColours } from '../look/TableMark.tsx';
import { TableTile, TableTiles } from '../look/TableTile.tsx';
import { tableStateOf, tableStateWord } from '../look/tableState.ts';
import type { ServedTable, TablesVisit } from '../screen/tablesVisit.ts';
import type { TableRecord } from '../tableRecord.ts';
import { moveToTable } from './moveToTable.ts';
import style from './TransferDialog.module.css';

interface Props {
  table: ServedTable;
  ticket: OrderRecord;
  tables: readonly TableRecord[];
  visit: TablesVisit;
}

/** What moves at the left, where it goes at the right. */
export function TransferDialog({ table, ticket, tables, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const acting = useStore(visit.store, (state) => state.acting);
  const [mode, setMode] = useState<'all' | 'items'>('all');
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const targets = tables.filter(({ number, status }) => status === 'free' && number !== table.number);
  const choose = (id: string) =>
    setChosen(chosen.includes(id) ? chosen.filter((each) => each !== id) : [...chosen, id]);
  const switchTo = (next: 'all' | 'items') => {
    if (next === 'all') setChosen([]);
    setMode(next);
  };
  return (
    <Dialog
      title={`${t('table_transfer')} — ${t('table')} ${table.number}`}
      size="entry"
      onClose={visit.close}
      footer={
        <div>
          <Button main onPress={visit.close}>
            {t('cancel')}
          </Button>
        </div>
      }
    >
      <div className={style.from}>
        <Segments
          items={[
            { key: 'all', label: t('whole_table') },
            { key: 'items', label: t('individual_items') },
          ]}
          value={mode}
          onChange={switchTo}
        />
        {mode === 'all' ? (
          <div className={`${style.source} ${tableColours('occupied')}`}>
            <TableMark />
            <strong>{table.number}</strong>
            <b>
              <Money cents={ticket.totalCents ?? 0} />
            </b>
            <p>
              <ServedBy table={table} />
            </p>
          </div>
        ) : (
          <div className={style.lines}>
            {(ticket.items ?? []).map(
              (line) =>
                line.id && (
                  <Choice
                    key={line.id}
                    mark="check"
                    label={`${line.quantity}x ${line.productName}`}
                    hint={line.note || undefined}
                    price={formatFrancs(lineGrossCents(line))}
                    chosen={chosen.includes(line.id)}
                    onPress={() => choose(line.id ?? '')}
                  />
                ),
            )}
          </div>
        )}
      </div>
      <div className={style.to}>
        <h3>{t('target_table')}</h3>
        {targets.length ? (
          <TableTiles>
            {targets.map((target) => {
              const { number } = target;
              // Guests who have paid may still sit there.
              const state = tableStateOf(target);
              return acting === `move ${number}` ? (
                <div key={number} className={style.moving}>
                  <Spinner />
                </div>
              ) : (
                <TableTile
                  key={number}
                  name={number}
                  label={`${t('transfer_to')} ${number}`}
                  state={state}
                  detail={state === 'free' ? undefined : tableStateWord(state, t)}
                  onPress={() =>
                    void moveToTable(
                      { table, ticket, target: number, itemIds: mode === 'items' ? chosen : null },
                      visit,
                    )
                  }
                />
              );
            })}
          </TableTiles>
        ) : (
          <p>{t('no_free_tables')}</p>
        )}
      </div>
    </Dialog>
  );
}
