import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { reportTimTxEvent } from '../terminalEvents.ts';
import { whenTerminalRests } from '../terminalLock.ts';
import { getSumUpPendingCharge, isSumUpAvailable } from './sumUp.ts';
import { ensureSumUpSession } from './sumUpSession.ts';

/** Its alert may still be open when somebody else signs in. */
let told: string | undefined;

/** Tells of a checkout that the end of the last run cut off. The next payment by card asks what became of it. */
export async function tellInterruptedCharge(): Promise<void> {
  const marker = await getSumUpPendingCharge();
  if (!marker || marker.txId === told) return;
  const { txId, at } = marker;
  const amountCents = wholeCents(marker.amountCents);
  told = txId;
  reportTimTxEvent({
    type: 'SUMUP_CHECKOUT_INTERRUPTED',
    source: 'POS_PAYMENT',
    amountCents,
    currency: 'CHF',
    terminalRef: txId,
    note: `sumup checkout interrupted (started ${at})`,
  });
  const { t } = useLanguageStore.getState();
  const text = `${t('sumup_interrupted_charge')}\n\n${formatChf(amountCents)} — Ref ${txId}`;
  showAlert('SumUp', text, [{ label: 'OK' }], false);
}

/** Settles what the last run left open on the card reader, and signs it in. */
export async function startSumUp(): Promise<void> {
  if (!isSumUpAvailable()) return;
  await whenTerminalRests();
  await tellInterruptedCharge();
  const { loggedIn, configured, errorCode, errorMessage } = await ensureSumUpSession();
  if (loggedIn) console.log('SumUp auto-login successful');
  else if (configured) console.warn('SumUp auto-login failed:', errorCode, errorMessage);
}
