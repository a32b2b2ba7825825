import { now } from '../../platform/clock.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { escapeXml } from './opiText.ts';

/** A message that the register sends, with the id by which the terminal's answer names it. */
export interface OpiRequest {
  id: string;
  xml: string;
}

export type CardRequestType =
  'CardPayment' | 'PaymentRefund' | 'PaymentReversal' | 'RepeatLastMessage' | 'TicketReprint' | 'AbortRequest';
export type ServiceRequestType = 'Login' | 'CloseDay' | 'ContactAcq' | 'ContactTMS' | 'GetStatus';

export const DECLARATION = '<?xml version="1.0" encoding="utf-8"?>';
export const OPI_NAMESPACE = 'http://www.nrf-arts.org/IXRetail/namespace';

/** So long a terminal may be silent before the register stops waiting for it. */
export const IDLE_TIMEOUT_MS: Record<CardRequestType | ServiceRequestType, number> = {
  CardPayment: 120_000,
  PaymentRefund: 120_000,
  PaymentReversal: 120_000,
  RepeatLastMessage: 90_000,
  TicketReprint: 90_000,
  AbortRequest: 30_000,
  Login: 60_000,
  CloseDay: 90_000,
  ContactAcq: 90_000,
  ContactTMS: 90_000,
  GetStatus: 30_000,
};

/** Differs from that of an earlier run, also on a register that starts again within minutes. */
let lastId: number | undefined;

function nextId(): string {
  lastId = ((lastId ?? Math.floor(now() / 1000) % 100_000_000) + 1) % 1_000_000_000;
  return String(lastId);
}

export const attributes = (values: Record<string, string | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([name, value = '']) => ` ${name}="${escapeXml(value)}"`)
    .join('');

/** The device's local time with its offset. */
function localTimestamp(): string {
  const time = new Date(now());
  const offset = -time.getTimezoneOffset();
  const two = (value: number) => String(value).padStart(2, '0');
  const day = `${time.getFullYear()}-${two(time.getMonth() + 1)}-${two(time.getDate())}`;
  const zone = `${offset < 0 ? '-' : '+'}${two(Math.floor(Math.abs(offset) / 60))}:${two(Math.abs(offset) % 60)}`;
  return `${day}T${two(time.getHours())}:${two(time.getMinutes())}:${two(time.getSeconds())}${zone}`;
}

/** The register's state; `extra` holds further attributes, ready as text. */
export const posData = (_config: NexiConfig, language = 'de', extra = ''): string =>
  `<POSdata${attributes({ LanguageCode: language })}${extra}>` +
  `<POSTimeStamp>${localTimestamp()}</POSTimeStamp><ShiftNumber>1</ShiftNumber><ClerkID>1</ClerkID>` +
  '<PrinterStatus>Available</PrinterStatus><E-JournalStatus>Available</E-JournalStatus>' +
  '<JournalPrinterStatus>Available</JournalPrinterStatus></POSdata>';

export const amountXml = (amountCents: number, currency = 'CHF'): string =>
  `<TotalAmount${attributes({ Currency: currency })}>${(Math.round(amountCents) / 100).toFixed(2)}</TotalAmount>`;

function request(root: string, { workstationId }: NexiConfig, type: string, children: string, extra = ''): OpiRequest {
  const id = nextId();
  const head = attributes({ WorkstationID: workstationId, RequestID: id, RequestType: type });
  const xml = `${DECLARATION}<${root}${head}${extra}${attributes({ xmlns: OPI_NAMESPACE })}>${children}</${root}>`;
  return { id, xml };
}

/** `extra` holds further attributes of the root element, ready as text. */
export const cardServiceRequest = (
  config: NexiConfig,
  type: CardRequestType,
  children: string,
  extra = '',
): OpiRequest => request('CardServiceRequest', config, type, children, extra);

export const serviceRequest = (config: NexiConfig, type: ServiceRequestType, language?: string): OpiRequest =>
  request('ServiceRequest', config, type, posData(config, language));
