import { useVirtualizer } from '@tanstack/react-virtual';
import { type Key, type ReactNode, useRef } from 'react';
import style from './VirtualGrid.module.css';

interface Props<Item> {
  items: Item[];
  keyOf: (item: Item) => Key;
  render: (item: Item) => ReactNode;
  columns?: number;
  gap?: number;
  /** About how high a row is; each is measured when it shows. */
  rowHeight: number;
}

/** A scrolling list or grid of any length that draws only what is in sight. */
export function VirtualGrid<Item>({ items, keyOf, render, columns = 1, gap = 0, rowHeight }: Props<Item>) {
  const scroller = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: Math.ceil(items.length / columns),
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    gap,
    overscan: 3,
  });
  return (
    <div ref={scroller} className={style.scroller}>
      <div className={style.all} style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <div
            key={key}
            ref={rows.measureElement}
            data-index={index}
            className={style.row}
            style={{
              gap,
              gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
              transform: `translateY(${start}px)`,
            }}
          >
            {items.slice(index * columns, (index + 1) * columns).map((item) => (
              <div key={keyOf(item)}>{render(item)}</div>
            ))}
          </div>
        ))}
      </div>
    </div>
  );
}
