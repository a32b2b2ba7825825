/** What a gift card sale line carries until the card's code is issued after the sale. */
export interface GiftCardMeta {
  /** Months of validity from the issue on; null: no expiry. */
  expiryMonths: 3 | 6 | 12 | null;
  description: string | null;
}

/** What a punch card sale line carries until the card is created after the sale. */
export interface PunchCardMeta {
  label: string;
  totalUses: number;
  customerName: string | null;
  phone: string | null;
}
