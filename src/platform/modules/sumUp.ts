import { deviceModule } from './deviceModule.ts';

export interface SumUpCheckoutResult {
  transactionCode?: string;
  transactionInfo?: { transactionCode?: string; cardType?: string; cardLast4Digits?: string };
}

export interface SumUpApps {
  installedPackages: string[];
  anyInstalled: boolean;
}

/** The maker's kit for SumUp card readers. A failure carries a `code`. */
export interface SumUpModule {
  /** Charges a card. The amount is francs as text, such as "12.50". */
  checkout(
    amount: string,
    currency: 'CHF',
    title: string,
    foreignTransactionId: string,
    always: true,
  ): Promise<SumUpCheckoutResult>;
  login(key: string): Promise<unknown>;
  loginWithToken(affiliateKey: string, accessToken: string): Promise<unknown>;
  logout(): Promise<unknown>;
  isLoggedIn(): Promise<boolean>;
  isCardReaderConnected?(): Promise<boolean>;
  openCardReaderPage(): Promise<unknown>;
  /** Wakes the reader for a coming checkout. */
  prepareForCheckout(): Promise<unknown>;
  detectInstalledApp(): Promise<SumUpApps>;
  launchExternalApp(): Promise<unknown>;
}

export const sumUpKit = deviceModule<SumUpModule>('SumUpModule');
