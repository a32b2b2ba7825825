import type { TableRecord } from '../tableRecord.ts';

/** Null for all. */
interface TableFilter {
  floor: string | null;
  room: string | null;
}

const floorOf = ({ floor }: TableRecord): string => floor || 'EG';
const roomOf = ({ room }: TableRecord): string => room || 'Hauptraum';

const namesOf = (tables: readonly TableRecord[], nameOf: (table: TableRecord) => string): string[] =>
  [...new Set(tables.map(nameOf))].sort();

export const floorsOf = (tables: readonly TableRecord[]): string[] => namesOf(tables, floorOf);

const onFloor = (tables: readonly TableRecord[], floor: string | null): readonly TableRecord[] =>
  floor === null ? tables : tables.filter((table) => floorOf(table) === floor);

export const roomsOf = (tables: readonly TableRecord[], floor: string | null): string[] =>
  namesOf(onFloor(tables, floor), roomOf);

/** What is left of the choice: a floor or room that is no longer there hides nothing. */
export function validFilter(tables: readonly TableRecord[], { floor, room }: TableFilter): TableFilter {
  const valid = floor !== null && floorsOf(tables).includes(floor) ? floor : null;
  return { floor: valid, room: room !== null && roomsOf(tables, valid).includes(room) ? room : null };
}

export function shownTables(tables: readonly TableRecord[], { floor, room }: TableFilter): readonly TableRecord[] {
  const there = onFloor(tables, floor);
  return room === null ? there : there.filter((table) => roomOf(table) === room);
}

/** Somebody has put the tables in their places. */
export const hasPlan = (tables: readonly TableRecord[]): boolean =>
  tables.some(({ posX, posY }) => (posX ?? null) !== null && (posY ?? null) !== null);
