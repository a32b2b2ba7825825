import { deviceModule } from './deviceModule.ts';

/** A second screen that faces the customer. */
export interface DetectedDisplay {
  available: boolean;
  name: string;
  width: number;
  height: number;
}

export interface CustomerDisplayModule {
  detect(): Promise<DetectedDisplay>;
  /** Brings a web page up on the second screen; fails when it cannot. */
  show(address: string): Promise<void>;
  /** Takes the page down. */
  dismiss(): Promise<void>;
}

export const customerDisplayModule = deviceModule<CustomerDisplayModule>('CustomerDisplayModule');
