import { useVirtualizer } from '@tanstack/react-virtual';
import { type Key, type ReactNode, useDeferredValue, useRef } from 'react';
import style from './VirtualGrid.module.css';

interface Props<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => Key;
  render: (item: Item) => ReactNode;
  columns?: number;
  /** Such as "19%"; the columns then spread over the row. Absent: they fill it. */
  columnWidth?: string;
  /** The items of a last row that is not full share its width. */
  stretchLastRow?: boolean;
  gap?: number;
  /** About how high a row is; each is measured when it shows. */
  rowHeight: number;
}

/** A scrolling list or grid of any length that draws only what is in sight. */
export function VirtualGrid<Item>({
  items,
  keyOf,
  render,
  columns = 1,
  columnWidth,
  stretchLastRow,
  gap = 0,
  rowHeight,
}: Props<Item>) {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: Math.ceil(items.length / columns),
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    gap,
    paddingEnd: gap,
    // What is in sight comes first, the rows around it right after.
    overscan: useDeferredValue(3, 0),
  });
  const drawRow = (index: number, start: number, key: Key) => {
    const inRow = items.slice(index * columns, (index + 1) * columns);
    return (
      <div
        key={key}
        ref={rows.measureElement}
        data-index={index}
        className={style.row}
        style={{
          ...(columnWidth ? { justifyContent: 'space-between' } : { gap }),
          gridTemplateColumns: `repeat(${stretchLastRow ? inRow.length : columns}, ${columnWidth ?? 'minmax(0, 1fr)'})`,
          transform: `translateY(${start}px)`,
        }}
      >
        {inRow.map((item) => (
          <div key={keyOf(item)}>{render(item)}</div>
        ))}
      </div>
    );
  };
  return (
    <div ref={scroller} className={style.scroller}>
      <div className={style.all} style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => drawRow(index, start, key))}
      </div>
    </div>
  );
}
