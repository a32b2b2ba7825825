/**
 * Describes the tables of the shop and lays out a fixed plan of them, with the walls and plants
 * between. Each table joins its place and shape to its present state, such as being blocked or
 * opened. inRoom fills in floor, room and a default shape, so the lists name only what differs.
 */
export interface Table {
  /**
   * A text, because "Bar 1/2" and "Stammtisch" count as numbers too. Each occurs once in the plan.
   */
  number: string;
  seats: number;
  floor: string;
  room: string;
  shape: 'square' | 'circle' | 'rectangle' | 'bar';
  /** Percent of the way that the table has on the board, which measures 980 by 620. */
  posX: number;
  /**
   * The way is what the table's own size leaves free: a table 72 high has 620 - 72 = 548 to go, so
   * 99 puts its top at about 543 and it still fits.
   */
  posY: number;
  width?: number;
  height?: number;
  /** Degrees. */
  rotation?: number;
  /** Guests sit there, though nothing is ordered yet. */
  openedAt?: string | undefined;
  /** They have paid, and finish their coffee. */
  heldUntil?: string;
  blocked?: boolean;
  /**
   * A time of day as text, such as "17:00", without a date.
   */
  blockedUntil?: string;
}

/**
 * What the plan must state for each table; floor, room and shape can come from inRoom.
 */
type Place = Partial<Table> & Pick<Table, 'number' | 'seats' | 'posX' | 'posY'>;

/**
 * The place is spread last, so its own shape wins over the square.
 */
const inRoom = (floor: string, room: string, places: Place[]): Table[] =>
  places.map((place) => ({ floor, room, shape: 'square', ...place }));

/**
 * All rooms share one set of coordinates, although they lie on two floors: the Gaststube takes
 * posY 4 to 38, the Terrasse 72 and the Galerie 99. Whoever moves a table has to mind the
 * neighbouring rooms as well.
 */
export const tables: Table[] = [
  ...inRoom('EG', 'Gaststube', [
    { number: '1', seats: 2, posX: 3, posY: 5, shape: 'circle', width: 76 },
    { number: '2', seats: 2, posX: 3, posY: 38, shape: 'circle', width: 76 },
    { number: '3', seats: 4, posX: 21, posY: 4 },
    { number: '4', seats: 4, posX: 21, posY: 36 },
    { number: '5', seats: 4, posX: 40, posY: 4 },
    { number: '6', seats: 6, posX: 42, posY: 36, shape: 'rectangle', width: 150 },
    { number: '7', seats: 8, posX: 67, posY: 4, shape: 'rectangle', width: 160 },
    { number: '8', seats: 5, posX: 70, posY: 36, shape: 'circle', width: 140, height: 110 },
  ]),
  ...inRoom('EG', 'Terrasse', [
    { number: '11', seats: 4, posX: 3, posY: 72, shape: 'circle' },
    { number: '12', seats: 4, posX: 21, posY: 72, shape: 'circle' },
    { number: '13', seats: 4, posX: 40, posY: 72, shape: 'circle', blocked: true, blockedUntil: '17:00' },
    { number: '14', seats: 4, posX: 59, posY: 72, shape: 'circle' },
  ]),
  ...inRoom('EG', 'Bar', [
    { number: 'Bar 1/2', seats: 4, posX: 98, posY: 12, shape: 'bar', rotation: 90 },
    { number: 'Bar 3', seats: 1, posX: 95, posY: 46, shape: 'circle', width: 60 },
  ]),
  ...inRoom('1. OG', 'Galerie', [
    { number: '21', seats: 6, posX: 3, posY: 99, shape: 'rectangle', width: 150, height: 72 },
    { number: '22', seats: 2, posX: 25, posY: 99, width: 72 },
    { number: '23', seats: 2, posX: 38, posY: 99, width: 72 },
    { number: 'Stammtisch', seats: 10, posX: 68, posY: 99, shape: 'rectangle', width: 220, height: 72 },
  ]),
];

/** What stands between the tables. */
export const planElements = [
  { id: 'wall-terrace', kind: 'wall', posX: 0, posY: 54, width: 520, height: 8, rotation: 0 },
  { id: 'wall-bar', kind: 'wall', posX: 86, posY: 0, width: 10, height: 300, rotation: 0 },
  { id: 'palm', kind: 'plant', posX: 84, posY: 76, width: 50, height: 50, rotation: 0 },
  { id: 'oleander', kind: 'plant', posX: 96, posY: 76, width: 50, height: 50, rotation: 0 },
];
