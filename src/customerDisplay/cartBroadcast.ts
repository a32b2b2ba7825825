import { useEffect } from 'react';
import { useCartStore } from '../cart/cartStore.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { after, type Stop } from '../platform/clock.ts';
import { api } from '../service/api.ts';
import { buildCartPreview } from './cartPreview.ts';

/** A burst of changes is told once, this long after the last of them. */
const DELAY_MS = 300;

/** Tells the service what is in the cart, for the page that the customer sees; the answer ends it. */
export function startCartBroadcast(): Stop {
  let toldLines = 0;
  let stopTimer: Stop = () => {};

  const tell = () => {
    const cart = useCartStore.getState();
    const hadLines = toldLines > 0;
    toldLines = cart.items.length;
    const { tPrint } = useLanguageStore.getState();
    if (toldLines) api.post('/pos/cart-preview', buildCartPreview(cart, tPrint)).catch(() => {});
    else if (hadLines) api.post('/pos/cart-clear').catch(() => {});
  };
  const tellSoon = () => {
    stopTimer();
    stopTimer = after(DELAY_MS, tell);
  };

  tellSoon();
  const stopWatching = useCartStore.subscribe((now, before) => {
    const changed =
      now.items !== before.items ||
      now.fulfillmentType !== before.fulfillmentType ||
      now.tableNumber !== before.tableNumber ||
      now.loadedSettle !== before.loadedSettle;
    if (changed) tellSoon();
  });
  return () => {
    stopWatching();
    stopTimer();
  };
}

/** Runs while the component that holds it, the main shell, is shown. */
export const useCartBroadcast = (): void => useEffect(startCartBroadcast, []);
