/** A company that the shop serves on account or with a standing discount. */
export interface BusinessCustomer {
  id: string;
  companyName: string;
  vatId?: string | null;
  contactName?: string | null;
  email?: string | null;
  phone?: string | null;
  street?: string | null;
  postalCode?: string | null;
  city?: string | null;
  country?: string;
  /** Percent; 0 means none. */
  customerDiscountPct?: number | null;
  notes?: string | null;
}
