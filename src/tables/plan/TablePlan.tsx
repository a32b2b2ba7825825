/*
 * Draws the room to scale on a board of fixed size: walls and plants first, then one button for
 * each table. The board's size comes from the panel's measures, and the position and size of a
 * table from tableBox, so what is drawn follows the same geometry as the rest of the plan. A
 * ResizeObserver measures the room around the board and hands the fitting factor to the stylesheet
 * as --fit, without React drawing anything again. A press on a table goes to the caller through
 * onPress with the whole record.
 */
import clsx from 'clsx';
import { Armchair, Flower2 } from 'lucide-react';
import { type CSSProperties, memo, useLayoutEffect, useRef } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { CURRENCY, formatChf, formatFrancs } from '../../money.ts';
import { isServedByMe } from '../../session/serveRules.ts';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { ServedBy } from '../look/ServedBy.tsx';
import { TableMark, tableColours } from '../look/TableMark.tsx';
import { heldUntilOf, servedByOf, type TableState, tableStateOf } from '../look/tableState.ts';
import type { TablePlanElement, TableRecord } from '../tableRecord.ts';
import style from './TablePlan.module.css';
import {
  PANEL_BOARD_HEIGHT,
  PANEL_BOARD_WIDTH,
  placeOnBoard,
  TABLE_PLAN_SCALE,
  tableBox,
} from './tablePlanGeometry.ts';

/**
 * 980 × 1.3 gives 1274 points, and 620 × 1.3 gives 806.
 */
const BOARD_WIDTH = Math.round(PANEL_BOARD_WIDTH * TABLE_PLAN_SCALE);
const BOARD_HEIGHT = Math.round(PANEL_BOARD_HEIGHT * TABLE_PLAN_SCALE);

/** Smaller than this, nobody could read it: then it scrolls. */
const SMALLEST = 0.74;

interface Props {
  tables: readonly TableRecord[];
  elements: readonly TablePlanElement[];
  onPress: (table: TableRecord) => void;
}

/** The room as it is, as a whole where it fits. */
export function TablePlan({ tables, elements, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  const room = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current } = room;
    if (!current) return;
    const fit = () => {
      // The narrower direction decides. A room of 1000 by 700 gives 992 / 1276 = 0.78 and 692 /
      // 808 = 0.86, so 0.78 is wanted. A room 800 wide wants 0.62 and gets SMALLEST, while a very
      // large one stays at 1.
      const wanted = Math.min(
        (current.clientWidth - 8) / (BOARD_WIDTH + 2),
        (current.clientHeight - 8) / (BOARD_HEIGHT + 2),
      );
      current.style.setProperty('--fit', String(Math.min(1, Math.max(SMALLEST, wanted))));
    };
    // An observer reports once as soon as it begins to observe, so fit needs no first call of its
    // own.
    const observer = new ResizeObserver(fit);
    observer.observe(current);
    return () => observer.disconnect();
  }, []);
  return (
    <div ref={room} className={style.room}>
      <div className={style.board} style={{ width: BOARD_WIDTH, height: BOARD_HEIGHT }}>
        {elements.map((element) => (
          <Decoration key={element.id} element={element} />
        ))}
        {tables.map((table) => (
          <PlanTable key={table.number} table={table} state={tableStateOf(table)} onPress={onPress} />
        ))}
        {!tables.length && <EmptyState icon={Armchair} title={t('tables_empty_selection')} />}
      </div>
    </div>
  );
}

/**
 * The cast is needed because CSSProperties knows no custom properties.
 */
const turn = (degrees: number | null | undefined) => ({ '--turn': `${degrees ?? 0}deg` }) as CSSProperties;

function Decoration({ element }: { element: TablePlanElement }) {
  const { kind, posX, posY, rotation } = element;
  // A width of 0 counts as missing, like null: both become 40 units, which is 52 points. The lower
  // bounds keep a very thin wall visible.
  const width = Math.max(16, (element.width || 40) * TABLE_PLAN_SCALE);
  const height = Math.max(8, (element.height || 40) * TABLE_PLAN_SCALE);
  const box = {
    ...turn(rotation),
    left: placeOnBoard(posX, BOARD_WIDTH, width),
    top: placeOnBoard(posY, BOARD_HEIGHT, height),
    width,
    height,
  };
  // Whatever is no wall is drawn as a plant.
  if (kind === 'wall') return <i className={style.wall} style={box} />;
  // The flower takes 0.8 of the shorter side, 41.6 points in a box of 52, but at least 16, even
  // where the box is only 8 high.
  const size = Math.max(16, 0.8 * Math.min(width, height));
  return (
    <i className={style.plant} style={box}>
      <Flower2 style={{ width: size, height: size }} />
    </i>
  );
}

interface PlanTableProps {
  table: TableRecord;
  state: TableState;
  /**
   * memo compares props by identity, so a caller that passes a new function each time makes all
   * tables draw again.
   */
  onPress: (table: TableRecord) => void;
}

/** Drawn again only when something of it changes. */
const PlanTable = memo(function PlanTable({ table, state, onPress }: PlanTableProps) {
  const t = useLanguageStore((state) => state.t);
  const { number, status, orderTotal, reservationTime, rotation } = table;
  const { shape, compact, ...box } = tableBox(table, BOARD_WIDTH, BOARD_HEIGHT, TABLE_PLAN_SCALE);
  // Null means that there is no total to show. A total of 0 is still shown, which is why the
  // checks below compare with null.
  const totalCents = status === 'occupied' ? (orderTotal ?? null) : null;
  const time = status === 'reserved' && reservationTime;
  const served = servedByOf(table, t);
  // Texts stay upright, so a table that stands crosswise has the room of its short side for them.
  const isCrosswise = Math.abs(Math.sin(((rotation ?? 0) * Math.PI) / 180)) > 0.7;
  // A bar of 208 by 93.6 turned by 90 degrees gets 93.6 × 0.92 = 86 points for its text. At 45
  // degrees the sine is 0.707, so that already counts as crosswise.
  const textWidth = (isCrosswise ? box.height : box.width) * (shape === 'circle' && compact ? 0.94 : 0.92);
  const { left, top, width, height, borderRadius } = box;
  return (
    <button
      type="button"
      className={clsx(
        style.table,
        tableColours(state),
        compact && style.compact,
        shape === 'circle' && style.round,
        isServedByMe(table) && style.own,
      )}
      style={{ ...turn(rotation), left, top, width, height, borderRadius }}
      onClick={() => onPress(table)}
    >
      <TableMark />
      <span className={style.inside} style={{ maxWidth: textWidth }}>
        <strong className={clsx(number.length > 4 && style.long, number.length > 9 && style.longer)}>{number}</strong>
        {served ? (
          <ServedBy table={table} />
        ) : (
          !(compact && (totalCents !== null || time)) && (
            <span className={style.seats}>{t('tables_seats', { count: table.seats || 4 })}</span>
          )
        )}
        {totalCents !== null && (
          <b className={style.value}>
            {compact && <span className={style.unseen}>{CURRENCY}</span>}
            {compact ? formatFrancs(totalCents) : formatChf(totalCents)}
          </b>
        )}
        {time && <b className={style.value}>{time}</b>}
        {heldUntilOf(table) && <b className={style.value}>{t('paid')}</b>}
        {status === 'free' && table.blocked && (
          <b className={clsx(style.value, style.blocked)}>{t('tableplan_blocked')}</b>
        )}
      </span>
    </button>
  );
});
