/*
 * Ties the display page to the cart and the print language until the returned function is called.
 * Nothing here looks for a screen: without an earlier detection that found one, changes pass
 * without effect.
 */
import { useCartStore } from '../cart/cartStore.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import type { Stop } from '../platform/clock.ts';
import { CustomerDisplay } from './customerDisplay.ts';

/** Keeps the display page up on the customer's screen, in the language of printouts. */
export function followCustomerDisplay(): Stop {
  const keepUp = () => {
    if (CustomerDisplay.isAvailable()) void CustomerDisplay.update();
  };
  keepUp();
  const stopWatching = [
    useCartStore.subscribe(keepUp),
    useLanguageStore.subscribe((now, before) => {
      // Calls start, since update leaves a page that is up in its old language.
      if (now.printLanguage !== before.printLanguage && CustomerDisplay.isAvailable()) void CustomerDisplay.start();
    }),
  ];
  return () => {
    for (const stop of stopWatching) stop();
  };
}
