import { useVirtualizer } from '@tanstack/react-virtual';
import { ChevronDown } from 'lucide-react';
import {
  Fragment,
  type Key,
  type ReactNode,
  startTransition,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { oncePainted } from '../oncePainted.ts';
import type { usePulling } from './usePulling.ts';
import style from './VirtualGrid.module.css';

interface Props<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => Key;
  render: (item: Item) => ReactNode;
  /** Names what the items are of. Another list begins at its top. */
  list?: Key;
  columns?: number;
  /** Such as "19%"; the columns then spread over the row. Absent: they fill it. */
  columnWidth?: string;
  /** The items of a last row that is not full share its width. */
  stretchLastRow?: boolean;
  gap?: number;
  /** About how high a row is; each is measured when it shows. */
  rowHeight: number;
  /** Each row is exactly so high: nothing has to be measured before the list is there. */
  sameHeight?: boolean;
  /** The item with this key comes into sight, each time that it is another one. */
  chosen?: Key | undefined;
  /** What `usePulling` answers, for a list that can be pulled down. */
  pulling?: ReturnType<typeof usePulling>;
}

/** Of another list, so many items take over what is drawn: more than are ever in sight at its top. */
const TAKING_OVER = 100;

/** How high a list with rows of this height was last: the next one is drawn at once, before it can be measured. */
const lastHeights = new Map<number, number>();

/** The value that was last to be seen; null before there was any. */
function usePainted<Value>(value: Value): Value | null {
  const [painted, setPainted] = useState<Value | null>(null);
  useEffect(() => oncePainted(() => startTransition(() => setPainted(value))), [value]);
  return painted;
}

/** A scrolling list or grid of any length that draws only what is in sight. */
export function VirtualGrid<Item>({
  items,
  keyOf,
  render,
  list,
  columns = 1,
  columnWidth,
  stretchLastRow,
  gap = 0,
  rowHeight,
  sameHeight,
  chosen,
  pulling,
}: Props<Item>) {
  const scroller = useRef<HTMLDivElement>(null);
  const paintedList = usePainted(list);
  const rows = useVirtualizer({
    count: Math.ceil(items.length / columns),
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    initialRect: { width: 0, height: lastHeights.get(rowHeight) ?? 0 },
    gap,
    paddingEnd: gap,
    // What is in sight comes first, the rows around it right after.
    overscan: paintedList === list ? 3 : 0,
  });
  useEffect(() => {
    if (rows.scrollRect?.height) lastHeights.set(rowHeight, rows.scrollRect.height);
  });
  // Changing what is there takes half the time of drawing anew. But within one list each item keeps its own, or a tap
  // could go to what has moved under the finger.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as the list was when it came
  const places = useMemo(
    () => new Map(items.slice(0, TAKING_OVER).map((item, place) => [keyOf(item), `at ${place}`])),
    [list],
  );
  /** Known without a look at the page, which would have to be laid out for it. */
  const isInSight = (index: number): boolean => {
    const [row, top, height] = [rows.measurementsCache[index], rows.scrollOffset ?? 0, rows.scrollRect?.height ?? 0];
    return !!row && row.start >= top && row.end <= top + height;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is listed now
  useLayoutEffect(() => {
    if (rows.scrollOffset) rows.scrollToOffset(0);
  }, [list]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever scrolls away from it afterwards may
  useLayoutEffect(() => {
    const index = chosen === undefined ? -1 : items.findIndex((item) => keyOf(item) === chosen);
    const row = Math.floor(index / columns);
    if (index >= 0 && !isInSight(row)) rows.scrollToIndex(row);
  }, [chosen]);
  const drawRow = (index: number, start: number, key: Key) => {
    const inRow = items.slice(index * columns, (index + 1) * columns);
    return (
      <div
        key={key}
        ref={sameHeight ? undefined : rows.measureElement}
        data-index={index}
        className={style.row}
        style={{
          ...(columns > 1 && {
            ...(columnWidth ? { justifyContent: 'space-between' } : { gap }),
            gridTemplateColumns: `repeat(${stretchLastRow ? inRow.length : columns}, ${columnWidth ?? 'minmax(0, 1fr)'})`,
          }),
          transform: `translateY(${start}px)`,
        }}
      >
        {inRow.map((item) => (
          <Fragment key={places.get(keyOf(item)) ?? keyOf(item)}>{render(item)}</Fragment>
        ))}
      </div>
    );
  };
  return (
    <div ref={scroller} className={style.scroller} {...pulling}>
      <div className={style.all} style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => drawRow(index, start, key))}
      </div>
      <div className={style.more}>
        <ChevronDown />
      </div>
    </div>
  );
}
