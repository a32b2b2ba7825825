export interface PaymentType {
  id: string;
  name: string;
  code: string;
  isCash: boolean;
  isDigital: boolean;
  isActive: boolean;
}

const type = (code: string, name: string, kind: Partial<PaymentType> = {}): PaymentType => ({
  id: `pay-${code.toLowerCase()}`,
  name,
  code,
  isCash: false,
  isDigital: false,
  isActive: true,
  ...kind,
});

/** A guest's card that the online shop, the table's code or the kiosk charged: no till takes money this way. */
export const paidOnline = type('ONLINE', 'Online bezahlt', { isDigital: true, isActive: false });

export const paymentTypes = [
  type('CASH', 'Bargeld', { isCash: true }),
  type('CARD', 'Karte', { isDigital: true }),
  type('TWINT', 'TWINT (extern)', { isDigital: true }),
  type('EXT_TERMINAL', 'Karte extern', { isDigital: true }),
  type('ONLINE_DEPOSIT', 'Online-Anzahlung', { isDigital: true }),
  type('CUSTOMER_CARD', 'Kundenkarte', { isDigital: true }),
  type('CHEQUE', 'Reka-Check', { isActive: false }),
];
