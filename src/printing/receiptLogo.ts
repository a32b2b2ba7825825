import { fromBase64 } from '../platform/bytes.ts';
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

let cached: { link: string; logo: LogoBitmap } | undefined;

/** The next receipt fetches the logo again. */
export function clearLogoCache(): void {
  cached = undefined;
}

/** The logo ready for the printer; null without one and after any failure. */
export async function fetchLogoBitmap(link?: string | null, contrast?: number | null): Promise<LogoBitmap | null> {
  if (!link) return null;
  if (cached?.link === link) return cached.logo;
  try {
    const params = { width: PRINT_WIDTH, contrast: contrast ?? DEFAULT_CONTRAST };
    const answer = await api.get<{ width: number; height: number; data: string }>('/pos/receipt-settings/logo-mono', {
      params,
      timeout: TIMEOUT_MS,
    });
    const { width, height } = answer.data;
    const data = fromBase64(answer.data.data);
    // With bytes missing the printer would take the text that follows for the rest of the image.
    if (data.length === 0 || data.length !== Math.ceil(width / 8) * height) return null;
    cached = { link, logo: { data, width, height } };
    return cached.logo;
  } catch {
    return null;
  }
}
