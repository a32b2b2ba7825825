import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedMarker } from '../../platform/storedValues.ts';
import { chargeMarker, type OpenCharge } from '../openCharge.ts';
import { reportTimTxEvent } from '../terminalEvents.ts';

/** A purchase whose outcome is not clear. The terminal cannot be asked about it afterwards. */
const open = storedMarker<OpenCharge>('worldline_open_purchase_v1', (stored) =>
  isRecord(stored) && typeof stored.at === 'string' ? (stored as unknown as OpenCharge) : undefined,
);

export const worldlineMarker = chargeMarker(open, {
  nameOf: ({ at }) => `WL-${at}`,
  begun: ({ id: _unknownToTheTerminal, ...charge }) => charge,
});

/** Its alert may still be open when somebody else signs in. */
let told: string | undefined;

/** Tells of a purchase that the end of the last run cut off. The next payment by card asks what became of it. */
export async function tellInterruptedTimPurchase(): Promise<void> {
  const purchase = await open.read();
  if (!purchase || purchase.at === told) return;
  told = purchase.at;
  const amountCents = wholeCents(purchase.amountCents);
  const note = `worldline purchase interrupted (started ${purchase.at})`;
  reportTimTxEvent({ type: 'IN_DOUBT', source: 'POS_PAYMENT', amountCents, currency: 'CHF', note });
  const { t, language } = useLanguageStore.getState();
  const time = new Date(purchase.at).toLocaleString(`${language}-CH`, { dateStyle: 'short', timeStyle: 'short' });
  const text = `${t('payment_commit_unconfirmed_check')}\n\n${formatChf(amountCents)} — ${time}`;
  showAlert('Worldline', text, [{ label: 'OK' }], false);
}
