/** Goods that the shop orders for one customer, or keeps back for one. The service keeps the record. */
export interface SpecialOrder {
  id: string;
  specialNumber: string;
}
