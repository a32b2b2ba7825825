import { now as clockNow } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { type ApiAnswer, isSilence, statusOf } from '../../service/apiFailure.ts';

/** A code with which a buyer gets past the age check of the kiosk, or why there is none. */
export type KioskReleaseResult =
  | { ok: true; code: string; expiresAtMs: number; createdByName: string | null }
  | { ok: false; reason: 'offline' | 'unsupported' | 'failed' };

/** How long a code is valid when the service does not say it. */
const DEFAULT_VALIDITY_MS = 180_000;

/** Asks the service for a new code. Never fails. */
export async function requestKioskReleaseCode(
  post: (path: string, body: object) => Promise<ApiAnswer>,
  now: () => number = clockNow,
): Promise<KioskReleaseResult> {
  try {
    const { status, data } = await post('/pos/age-release-codes', {});
    const { code, ttlSeconds, expiresAt, createdByName } = fieldsOf(data);
    if (typeof code !== 'string' || !/^\d{4}$/.test(code)) {
      console.warn('[POS] Kiosk-Freigabe: unerwartete Antwort', status);
      return { ok: false, reason: 'failed' };
    }
    // The validity counts on the device's own clock; an end time would compare it with the service's.
    const validMs = Number(ttlSeconds) * 1000;
    const expiresAtMs =
      validMs > 0 && Number.isFinite(validMs)
        ? now() + validMs
        : Date.parse(String(expiresAt)) || now() + DEFAULT_VALIDITY_MS;
    return { ok: true, code, expiresAtMs, createdByName: createdByName ? String(createdByName) : null };
  } catch (error) {
    console.warn('[POS] Kiosk-Freigabe fehlgeschlagen:', messageOf(error));
    if (isSilence(error)) return { ok: false, reason: 'offline' };
    return { ok: false, reason: statusOf(error) === 404 ? 'unsupported' : 'failed' };
  }
}

/** "2:05", rounded up to whole seconds. */
export function formatRemaining(ms: number): string {
  const seconds = Math.max(0, Math.ceil(ms / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
