import { earlierMoneyWaits } from '../../cart/collected/interruptedLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { sleep } from '../../platform/clock.ts';
import type { ChargeFate } from '../../terminals/cardDriver.ts';
import { cardDrivers } from '../../terminals/cardDrivers.ts';
import { CARD_PROVIDERS } from '../../terminals/cardProviders.ts';
import { setError } from '../paying/paymentStore.ts';
import { atTerminal, lockOf, terminalTalk } from './atTerminal.ts';
import { askAboutOpenCharge, type FoundCharge, isPutOff, type Payer } from './openChargeQuestion.ts';

/*
 * Charges whose outcome is not clear. They are no money yet: nothing enters the cart before the cashier says so, and no sale is
 * paid before somebody was asked.
 */

/** Who pays in another way does not wait for a terminal that is gone. */
const LONGEST_LOOK_MS = 5000;

/** Whether a card may have been charged, as far as this run knows. */
export const knowsOpenCharge = (): boolean => CARD_PROVIDERS.some((provider) => !!cardDrivers[provider].marker.known());

async function fateOf({ provider, open, by }: FoundCharge): Promise<ChargeFate> {
  if (open.found) return { kind: 'charged', charge: open.found };
  const silent: ChargeFate = { kind: 'silent', text: useLanguageStore.getState().t('error') };
  const look = cardDrivers[provider].lookUp(open, terminalTalk).catch(() => silent);
  return provider === by ? look : Promise.race([look, sleep(LONGEST_LOOK_MS).then(() => silent)]);
}

/** Acts on what has become of a charge. True: nothing was charged, and the payment goes on. */
export async function isUncharged(found: FoundCharge, fate: ChargeFate): Promise<boolean> {
  const { provider, open, by } = found;
  const { marker } = cardDrivers[provider];
  if (fate.kind === 'uncharged') {
    await marker.forget(open.at);
    if (fate.text) setError(fate.text);
    return true;
  }
  // It will tell as soon as it is there again.
  if (fate.kind === 'silent' && provider === by) setError(fate.text);
  else if (fate.kind === 'silent') askAboutOpenCharge(found);
  else if (fate.kind === 'unknown') askAboutOpenCharge(found, fate.charge, fate.question);
  else {
    await marker.note(open.at, fate.charge);
    if (fate.receipts) terminalTalk.print(fate.receipts);
    askAboutOpenCharge(found, fate.charge);
  }
  return false;
}

/**
 * True, and asked about, when a card may have been charged, for this sale or another one. At the same terminal that has to be
 * settled; whoever pays in another way may put it off.
 */
export async function openChargeWaits(payer: Payer = {}): Promise<boolean> {
  if (await earlierMoneyWaits()) return true;
  for (const provider of CARD_PROVIDERS) {
    const isSame = provider === payer.by;
    const { marker } = cardDrivers[provider];
    const open = await marker.read().catch(() => (isSame ? undefined : marker.known()));
    if (open === undefined) {
      setError(useLanguageStore.getState().t('error'));
      return true;
    }
    if (!open || (!isSame && isPutOff(open))) continue;
    const found = { ...payer, provider, open };
    let goesOn = false;
    await atTerminal(lockOf(provider), async () => {
      goesOn = await isUncharged(found, await fateOf(found));
    });
    if (!goesOn) return true;
  }
  return false;
}
