/*
 * Shows the movements of one visit, with chips for the days and the reason above them. The tab
 * keeps no state of its own: it reads the visit's store and list, and hands each choice back to
 * the visit, whose new state is then drawn here. It doesn't start the first load; that is up to
 * whoever made the visit.
 */
import { ArrowDownUp } from 'lucide-react';
import { useStore } from 'zustand';
import { WhenLoaded } from '../../contacts/WhenLoaded.tsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Chips } from '../../ui/fields/Chips.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { fmtDelta, fmtQty } from '../quantity.ts';
import { RecordsBody, Tools } from '../RecordsBody.tsx';
import { renderMovementCard } from './MovementCard.tsx';
import style from './MovementsTab.module.css';
import { ALL_REASONS, MOVEMENT_REASONS, type MovementTotals, reasonLabel } from './movement.ts';
import type { MovementsVisit } from './movementsVisit.ts';
import { RangeChips } from './RangeChips.tsx';

export function MovementsTab({ visit }: { visit: MovementsVisit }) {
  const t = useLanguageStore((state) => state.t);
  // These are two stores: the choices, totals and loading flag are in one, the movements or their
  // failure in the other. While loading is set, the spinner hides totals and list together, so
  // that old ones never stand under newly chosen days.
  const { range, reason, totals, loading } = useStore(visit.store);
  const loaded = useStore(visit.list);
  return (
    <RecordsBody
      tools={
        <>
          <RangeChips range={range} onChange={visit.changeRange} onConfirm={visit.confirmRange} />
          <Tools>
            <Chips
              items={[ALL_REASONS, ...MOVEMENT_REASONS].map((key) => ({ key, label: reasonLabel(key, t) }))}
              value={reason}
              onChange={visit.chooseReason}
            />
          </Tools>
        </>
      }
    >
      {loading ? (
        <Spinner large />
      ) : (
        <WhenLoaded loaded={loaded} icon={ArrowDownUp} onRetry={() => void visit.loadMovements()}>
          {(movements) => (
            <div className={style.flow}>
              {totals && <Totals totals={totals} />}
              {movements.length ? (
                <ul>{movements.map(renderMovementCard)}</ul>
              ) : (
                <EmptyState icon={ArrowDownUp} title={t('inventory_no_movements')} />
              )}
            </div>
          )}
        </WhenLoaded>
      )}
    </RecordsBody>
  );
}

/**
 * The outgoing sum is 0 or less when it adds up negative changes, so its sign is taken off and
 * written by hand: -4 shows as "-4", not "--4". The net keeps its own sign through fmtDelta.
 */
function Totals({ totals: { inQty, outQty, netQty, count } }: { totals: MovementTotals }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <dl className={style.totals}>
      <div>
        <dt>{t('inventory_in')}</dt>
        <dd className={style.in}>+{fmtQty(inQty)}</dd>
      </div>
      <div>
        <dt>{t('inventory_out')}</dt>
        <dd className={style.out}>-{fmtQty(Math.abs(outQty))}</dd>
      </div>
      <div>
        <dt>{t('inventory_net')}</dt>
        <dd>{fmtDelta(netQty)}</dd>
      </div>
      <div>
        <dt>{t('inventory_positions')}</dt>
        <dd>{count}</dd>
      </div>
    </dl>
  );
}
