export interface Features {
  [feature: string]: boolean | number | string | null;
}

export const features: Features = {
  businessMode: 'food',
  mainCategory: 'baeckerei',
  reservation: true,
  chat: true,
  groupOrders: false,
  stampCard: true,
  loyalty: true,
  eurCash: true,
  eurRate: 0.93,
  displaySend: true,
  extTerminal: true,
  coursesEnabled: true,
  coursePrintSplit: false,
  wmsTier: 'none',
  offersDelivery: true,
  vPointsAccept: true,
  customerCardTab: false,
  customerCardBalance: false,
  cashSkimThresholdCents: 150000,
  taxExempt: false,
  taxExemptNote: null,
  splitUpdate: 2,
  splitRefused: 1,
  jewelryMode: false,
  customerPrices: 1,
  multiEan: 1,
  ticketVoucher: 1,
  cardProviderLock: null,
};
