import { messageOf } from '../../platform/errorMessage.ts';
import { acrCcid } from '../../platform/modules/acrCcid.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { normalizeCardUid } from './cardUid.ts';

/** What the reader at the USB port can do now. */
export interface AcrStatus {
  /** The device can have one. */
  available: boolean;
  attached: boolean;
  hasPermission: boolean;
  name: string;
}

export class AcrFailure extends Error {
  readonly code: string;

  constructor(code: string, message = code.toLowerCase()) {
    super(message);
    this.name = 'AcrFailure';
    this.code = code;
  }
}

const MODEL = 'ACR1552';
const NOT_ATTACHED: AcrStatus = { available: true, attached: false, hasPermission: false, name: '' };

/** Never fails. */
export async function acrStatus(): Promise<AcrStatus> {
  const module = acrCcid.get();
  if (!module) return { ...NOT_ATTACHED, available: false };
  try {
    const { attached, hasPermission, name } = fieldsOf(await module.isAttached());
    return { available: true, attached: !!attached, hasPermission: !!hasPermission, name: filledText(name) ?? MODEL };
  } catch {
    return NOT_ATTACHED;
  }
}

let cancels = 0;

/** The number of the card that is held to it. Fails with a code that begins with "ACR_", or with the module's own. */
export async function acrReadUid(timeoutMs = 30_000): Promise<string> {
  const cancelsBefore = cancels;
  const module = acrCcid.get();
  const { attached, hasPermission } = await acrStatus();
  if (!module || !attached) throw new AcrFailure('ACR_NOT_ATTACHED');
  if (!hasPermission && !(await module.requestPermission().catch(() => false)))
    throw new AcrFailure('ACR_NO_PERMISSION');
  // The module would know nothing of a cancel that came before the read.
  if (cancels !== cancelsBefore) throw new AcrFailure('ACR_CANCELLED');
  try {
    return normalizeCardUid(await module.readUid(timeoutMs));
  } catch (error) {
    const { code } = (error ?? {}) as { code?: unknown };
    throw new AcrFailure(filledText(code) ?? 'ACR_ERROR', messageOf(error) || 'acr_error');
  }
}

/** Ends a running read, which then fails. */
export function acrCancel(): void {
  cancels++;
  void acrCcid
    .get()
    ?.cancelRead()
    .catch(() => {});
}
