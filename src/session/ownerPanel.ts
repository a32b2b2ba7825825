import { buildSettings } from '../platform/buildSettings.ts';
import { forwardNow } from '../platform/clock.ts';
import { openTab } from '../platform/opener.ts';
import { fieldsOf, filledText } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';
import { SETTLE_MS } from '../ui/dialogs/useSettled.ts';
import { useAuthStore } from './authStore.ts';
import { isOwner } from './signedInUser.ts';

/** Lets an owner into the panel without a password, once. */
async function signOnToken(): Promise<string | null> {
  try {
    const { data } = await api.post('/pos/sso/owner-panel');
    return filledText(fieldsOf(data).token);
  } catch {
    return null;
  }
}

let openedAt = Number.NEGATIVE_INFINITY;

/**
 * Opens the business's back office at a path, such as "/owner/cashrecycler". Owners land there signed in; everybody else,
 * and they too where that fails, at its door. A double tap opens it once.
 */
export async function openOwnerPanel(path = ''): Promise<void> {
  if (forwardNow() - openedAt < SETTLE_MS) return;
  openedAt = forwardNow();
  const base = buildSettings().ownerPanel;
  const tab = openTab();
  const token = isOwner(useAuthStore.getState().user) ? await signOnToken() : null;
  const next = path && `&next=${encodeURIComponent(path)}`;
  tab.goTo(token ? `${base}/auth/pos-sso?token=${encodeURIComponent(token)}${next}` : base + path);
}
