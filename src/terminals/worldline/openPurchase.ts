import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { showAlert } from '../../platform/notices.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedMarker } from '../../platform/storedValues.ts';
import { reportTimTxEvent } from '../terminalEvents.ts';

/** A purchase that the terminal is working on. The terminal cannot be asked about it afterwards. */
interface OpenPurchase {
  amountCents: number;
  /** ISO time. */
  at: string;
}

const open = storedMarker<OpenPurchase>('worldline_open_purchase_v1', (stored) =>
  isRecord(stored) && typeof stored.at === 'string' ? (stored as unknown as OpenPurchase) : undefined,
);

/** Called before the terminal is asked, so that a kill meanwhile leaves a trace. */
export const markTimPurchase = async (amountCents: number): Promise<void> =>
  void (await open.change(() => ({ amountCents, at: new Date(now()).toISOString() })));

/** The purchase has ended. Called right after its charge was stored without waiting, both reach the disk in one step. */
export const clearTimPurchase = async (): Promise<void> => void (await open.change(() => null));

/** Its alert may still be open when somebody else signs in. */
let told: string | undefined;

/**
 * Tells of a purchase that the end of the last run cut off: the card may have been charged. Answers whether it did; rejects
 * when that cannot be read.
 */
export async function tellInterruptedTimPurchase(): Promise<boolean> {
  const purchase = await open.read();
  if (!purchase || purchase.at === told) return false;
  told = purchase.at;
  const amountCents = wholeCents(purchase.amountCents);
  const note = `worldline purchase interrupted (started ${purchase.at})`;
  reportTimTxEvent({ type: 'IN_DOUBT', source: 'POS_PAYMENT', amountCents, currency: 'CHF', note });
  const { t, language } = useLanguageStore.getState();
  const time = new Date(purchase.at).toLocaleString(`${language}-CH`, { dateStyle: 'short', timeStyle: 'short' });
  const forget = () => void open.change((current) => (current?.at === purchase.at ? null : current));
  const text = `${t('payment_commit_unconfirmed_check')}\n\n${formatChf(amountCents)} — ${time}`;
  showAlert('Worldline', text, [{ label: 'OK', onPress: forget }], false);
  return true;
}
