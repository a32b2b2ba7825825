/*
 * Turns the state of each monitor into a translated line and a tone for display. The functions are
 * pure and take the translator as an argument, so they work outside a component as well.
 */
import { GCI_ETSI } from '../../contacts/monitors/callerIdLine.ts';
import type { FritzStatus } from '../../contacts/monitors/fritzMonitor.ts';
import type { SipStatus } from '../../contacts/monitors/sipMonitor.ts';
import type { ModemMonitorState } from '../../contacts/monitors/usbModemMonitor.ts';
import type { Translate } from '../../i18n/languageStore.ts';

export interface StatusLine {
  tone: 'ok' | 'idle' | 'bad';
  text: string;
}

export function fritzLine(status: FritzStatus, t: Translate): StatusLine {
  // Anything between success and error, such as 'connecting' or 'off', is idle.
  const tone = status === 'connected' ? 'ok' : status === 'error' ? 'bad' : 'idle';
  return { tone, text: t(`fritz_status_${status}`) };
}

export function sipLine(status: SipStatus, t: Translate): StatusLine {
  // Off shares the router's wording. Of the remaining states only 'listening' is good; all others
  // are bad.
  if (status === 'off') return { tone: 'idle', text: t('fritz_status_off') };
  return { tone: status === 'listening' ? 'ok' : 'bad', text: t(`sipmon_status_${status}`) };
}

export function modemLine({ status, gci, learned, error }: ModemMonitorState, t: Translate): StatusLine {
  if (status === 'off') return { tone: 'idle', text: t('fritz_status_off') };
  if (status === 'ready') {
    // Any value other than GCI_ETSI, a missing one included, is named as Bell.
    const way = t(gci === GCI_ETSI ? 'usbmodem_mode_etsi' : 'usbmodem_mode_bell');
    const known = learned ? ` (${t('usbmodem_learned')})` : '';
    return { tone: 'ok', text: `${t('usbmodem_status_ready')} · ${way}${known}` };
  }
  // The order matters: off and ready have returned already, so what is left besides an error, such
  // as 'permission', is still waiting.
  if (status !== 'error') return { tone: 'idle', text: t(`usbmodem_status_${status}`) };
  if (error === 'permission_denied') return { tone: 'bad', text: t('usbmodem_status_denied') };
  // Without an error code the brackets hold a question mark, as in "(?)".
  return { tone: 'bad', text: `${t('usbmodem_status_error')} (${error || '?'})` };
}
