// The messages of the Nexi terminal, read and written from its own side.

export interface Request {
  root: string;
  id: string;
  type: string;
  /** As it was written, ready to be sent back. */
  workstation: string;
  reference: string;
  amountCents: number;
}

const attribute = (xml: string, name: string): string => new RegExp(`\\s${name}="([^"]*)"`).exec(xml)?.[1] ?? '';

/** Undefined for what no register sends. */
export function readRequest(xml: string): Request | undefined {
  const root = /<(CardServiceRequest|ServiceRequest)\s/.exec(xml)?.[1];
  if (!root || !xml.includes(`</${root}>`)) return undefined;
  return {
    root,
    id: attribute(xml, 'RequestID'),
    type: attribute(xml, 'RequestType'),
    workstation: attribute(xml, 'WorkstationID'),
    reference: attribute(xml, 'ReferenceNumber'),
    amountCents: Math.round(Number(/<TotalAmount[^>]*>([\d.]+)</.exec(xml)?.[1] ?? 0) * 100),
  };
}

const asXml = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;');

const declaration = '<?xml version="1.0" encoding="utf-8"?>';
const schema = 'xmlns="http://www.nrf-arts.org/IXRetail/namespace"';

/** The final answer to a request. */
export const response = ({ root, id, type, workstation }: Request, result: string, content = ''): string => {
  const name = root.replace('Request', 'Response');
  return `${declaration}<${name} RequestType="${type}" WorkstationID="${workstation}" RequestID="${id}" OverallResult="${result}" ${schema}><Terminal TerminalID="28374651" STAN="118"/>${content}</${name}>`;
};

/** What the terminal wants shown, printed or kept. */
export const deviceRequest = (target: string, lines: string[]): string =>
  `${declaration}<DeviceRequest RequestType="Output" OutDeviceTarget="${target}" RequestID="1" ${schema}><Output OutDeviceTarget="${target}">${lines.map((line) => `<TextLine>${asXml(line)}</TextLine>`).join('')}</Output></DeviceRequest>`;

export const originalHeader = ({ id, type, workstation }: Request, result: string): string =>
  `<OriginalHeader RequestType="${type}" WorkstationID="${workstation}" RequestID="${id}" OverallResult="${result}"/>`;
