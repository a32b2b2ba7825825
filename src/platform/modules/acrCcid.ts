import { deviceModule } from './deviceModule.ts';

/** A reader for contactless cards at the USB port. Browsers keep pages away from such readers, so it needs a module. */
export interface AcrCcidModule {
  isAttached(): Promise<{ attached?: boolean; hasPermission?: boolean; name?: string | null } | null>;
  /** Asks the user for the reader; a true value when it was allowed. */
  requestPermission(): Promise<unknown>;
  /**
   * The number of the card that is held to the reader. Rejects with the code "ACR_TIMEOUT", "ACR_CANCELLED",
   * "ACR_NO_PERMISSION", "ACR_NOT_ATTACHED", or one of its own.
   */
  readUid(timeoutMs: number): Promise<string | null>;
  cancelRead(): Promise<unknown>;
}

export const acrCcid = deviceModule<AcrCcidModule>('AcrCcidModule');
