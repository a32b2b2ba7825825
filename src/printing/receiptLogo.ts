import { fromBase64 } from '../platform/bytes.ts';
import { fieldsOf } from '../platform/outsideData.ts';
import { storage } from '../platform/storage.ts';
import { api } from '../service/api.ts';

/** One bit a dot, rows filled up to whole bytes. */
export interface LogoBitmap {
  data: Uint8Array;
  width: number;
  height: number;
}

const PRINT_WIDTH = 384;
const DEFAULT_CONTRAST = 128;
/** No guest waits longer for a picture. */
const TIMEOUT_MS = 3000;

/** The last logo, for the time without the service. */
const KEPT_KEY = 'pos_receipt_logo_v1';

let cached: { link: string; logo: LogoBitmap } | undefined;

/** The next receipt fetches the logo again. */
export function clearLogoCache(): void {
  cached = undefined;
}

function readLogo(sent: unknown): LogoBitmap | null {
  const { width, height, data: text } = sent as { width: number; height: number; data: string };
  const data = fromBase64(text);
  // With bytes missing the printer would take the text that follows for the rest of the image.
  return data.length === 0 || data.length !== Math.ceil(width / 8) * height ? null : { data, width, height };
}

async function keptLogo(link: string): Promise<LogoBitmap | null> {
  const kept = fieldsOf(await storage.getJson(KEPT_KEY));
  return kept.link === link ? readLogo(kept.sent) : null;
}

/** The logo ready for the printer; null without one and after any failure. */
export async function fetchLogoBitmap(link?: string | null, contrast?: number | null): Promise<LogoBitmap | null> {
  if (!link) return null;
  if (cached?.link === link) return cached.logo;
  try {
    const params = { width: PRINT_WIDTH, contrast: contrast ?? DEFAULT_CONTRAST };
    const { data: sent } = await api.get('/pos/receipt-settings/logo-mono', { params, timeout: TIMEOUT_MS });
    const logo = readLogo(sent);
    if (!logo) return null;
    cached = { link, logo };
    void storage.set(KEPT_KEY, JSON.stringify({ link, sent })).catch(() => {});
    return logo;
  } catch {
    return keptLogo(link).catch(() => null);
  }
}
