import type { TableRecord } from '../tableRecord.ts';

/** Points on the register for each unit of the stored plan. */
export const TABLE_PLAN_SCALE = 1.3;
export const PANEL_BOARD_WIDTH = 980;
export const PANEL_BOARD_HEIGHT = 620;
export const MIN_EQUAL_EDGE = 56;

const DEFAULT_TABLE_EDGE = 100;
const MIN_TABLE_WIDTH = 72;
const MIN_TABLE_HEIGHT = 56;
const BAR_DEFAULT_WIDTH = 160;
const BAR_DEFAULT_HEIGHT = 72;
/** In points, whatever the scale. */
const TABLE_CORNER_RADIUS = 16;
/** Below this many points an edge leaves no room for all that a table has to tell. */
const COMPACT_EDGE_LIMIT = 100;

export type TableShape = 'circle' | 'rectangle' | 'square';

/** How a table is drawn, in points. */
export interface TableSize {
  shape: TableShape;
  /** A true circle or square. */
  equalSided: boolean;
  width: number;
  height: number;
  borderRadius: number;
  compact: boolean;
}

/** Where it stands on the board, from the top left corner. */
export interface TableBox extends TableSize {
  left: number;
  top: number;
}

type Box = Pick<TableBox, 'left' | 'top' | 'width' | 'height'>;

export interface TableOverlap {
  x: number;
  y: number;
  overlaps: boolean;
}

export function normalizeTableShape(shape: unknown): TableShape {
  if (shape === 'circle') return 'circle';
  return shape === 'rectangle' || shape === 'bar' ? 'rectangle' : 'square';
}

/** A stored length; nothing for what is none. A number sent as text is none. */
const lengthOf = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined;

const percentOf = (value: unknown): number => (typeof value === 'number' && Number.isFinite(value) ? value : 0);

export function tableSize(table: Pick<TableRecord, 'shape' | 'width' | 'height'>, scale = TABLE_PLAN_SCALE): TableSize {
  const shape = normalizeTableShape(table.shape);
  const width = lengthOf(table.width);
  const height = lengthOf(table.height);
  const edge = width ?? height ?? DEFAULT_TABLE_EDGE;
  const otherEdge = height ?? width ?? DEFAULT_TABLE_EDGE;
  if (shape !== 'rectangle' && Math.abs(edge - otherEdge) < 0.5) {
    const points = Math.max(MIN_EQUAL_EDGE, edge) * scale;
    const borderRadius = shape === 'circle' ? points / 2 : TABLE_CORNER_RADIUS;
    const compact = points < COMPACT_EDGE_LIMIT;
    return { shape, equalSided: true, width: points, height: points, borderRadius, compact };
  }
  const isBar = table.shape === 'bar';
  const wide = Math.max(MIN_TABLE_WIDTH, width ?? (isBar ? BAR_DEFAULT_WIDTH : DEFAULT_TABLE_EDGE)) * scale;
  const high = Math.max(MIN_TABLE_HEIGHT, height ?? (isBar ? BAR_DEFAULT_HEIGHT : DEFAULT_TABLE_EDGE)) * scale;
  const borderRadius = shape === 'circle' ? wide / 2 : TABLE_CORNER_RADIUS;
  return { shape, equalSided: false, width: wide, height: high, borderRadius, compact: false };
}

/** How far from the edge of the board something begins that may stand anywhere between its two edges. */
export function placeOnBoard(percent: unknown, boardEdge: number, edge: number): number {
  const travel = Math.max(0, boardEdge - edge);
  return Math.min(travel, Math.max(0, (percentOf(percent) / 100) * travel));
}

/** A table never reaches past the board, unless it is larger. */
export function tableBox(
  table: Pick<TableRecord, 'shape' | 'width' | 'height' | 'posX' | 'posY'>,
  boardWidth: number,
  boardHeight: number,
  scale = TABLE_PLAN_SCALE,
): TableBox {
  const size = tableSize(table, scale);
  return {
    ...size,
    left: placeOnBoard(table.posX, boardWidth, size.width),
    top: placeOnBoard(table.posY, boardHeight, size.height),
  };
}

/** Boxes that only touch do not overlap. */
export function overlapOf(one: Box, other: Box): TableOverlap {
  const x = Math.min(one.left + one.width, other.left + other.width) - Math.max(one.left, other.left);
  const y = Math.min(one.top + one.height, other.top + other.height) - Math.max(one.top, other.top);
  return { x: Math.max(0, x), y: Math.max(0, y), overlaps: x > 0.01 && y > 0.01 };
}
