import { deviceModule } from './deviceModule.ts';

export interface TimConnectOptions {
  /** The terminal may ask the cardholder for a tip. */
  tipAllowed?: boolean;
  /** Dynamic currency conversion. */
  dcc?: boolean;
  posId?: string;
  userId?: number;
  logDir?: string;
}

/** What a purchase, credit or reversal did. */
export interface TimTransaction {
  approved?: boolean;
  /** False: the terminal does not know whether the charge went through. */
  committed?: boolean;
  /** A refused purchase whose authorisation was undone. */
  rolledBack?: boolean;
  sixTrxRefNum?: string;
  acqTransRef?: string;
  trmTransRef?: string;
  authCode?: string;
  amountMinorUnits?: number;
  currency?: string;
  tipMinorUnits?: number;
  dccApplied?: boolean;
  tenderName?: string;
  aid?: string;
  cardId?: string;
  brandName?: string;
  accountNumber?: string;
  cardholderName?: string;
  timeStamp?: string;
  merchantReceipt?: string;
  cardholderReceipt?: string;
}

export interface TimStatus {
  /** A transaction is running. */
  busy?: boolean;
  connected?: boolean;
  loggedIn?: boolean;
}

export interface TimLogFile {
  filename: string;
  /** Bytes. */
  size: number;
  /** Epoch milliseconds. */
  modifiedAt: number;
}

export interface TimArchivedLogFile extends TimLogFile {
  archive: string;
}

/** The maker's kit for Worldline terminals. A failure carries a `code`. Amounts are whole Rappen. */
export interface WorldlineTimModule {
  connect(address: string, port: number, options: TimConnectOptions): Promise<unknown>;
  purchase(amountCents: number, currency: string, tipCents: number): Promise<TimTransaction>;
  credit(amountCents: number, currency: string): Promise<TimTransaction>;
  reversal(amountCents: number, currency: string, reference: string): Promise<TimTransaction>;
  balance(): Promise<unknown>;
  login(): Promise<unknown>;
  logout(): Promise<unknown>;
  deactivate(): Promise<unknown>;
  cancel(): Promise<unknown>;
  disconnect(): Promise<unknown>;
  getStatus(): Promise<TimStatus>;
  listLogFiles(): Promise<TimLogFile[]>;
  readLogFile(): Promise<{ filename?: string; content: string } | null>;
  readLogFileNamed(filename: string): Promise<{ filename: string; content: string } | null>;
  listArchivedLogFiles?(): Promise<TimArchivedLogFile[]>;
  readArchivedLogFile?(archive: string, filename: string): Promise<{ content: string } | null>;
}

export const worldlineTim = deviceModule<WorldlineTimModule>('WorldlineTimModule');
