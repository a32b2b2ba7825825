/** A line of a ticket of which a split bill pays some units. */
export interface SplitSelectionEntry {
  /** Position of the line in the ticket's `items`. */
  index: number;
  qty: number;
  itemId: string | null;
  /** The line's quantity when the part was chosen. */
  quantityBefore: number;
}
