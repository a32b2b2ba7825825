/*
 * As much of SIP as it takes to read who calls, and to answer that nobody will pick up here.
 */

/** The value of the first header with one of these names; empty without any. */
export function pickHeader(message: string, ...names: string[]): string {
  const header = new RegExp(`^(?:${names.join('|')})\\s*:\\s*(.*)$`, 'i');
  for (const line of message.split('\r\n')) {
    const value = header.exec(line)?.[1];
    if (value !== undefined) return value.trim();
  }
  return '';
}

const hasNumber = (text: string): boolean => /\d{3}/.test(text);

/** The number in a "From" value: in its address, else in the name beside it. Null without any. */
export function extractCaller(from: string): string | null {
  const user = /sip:([^@;>\s]*)/i.exec(from)?.[1] ?? '';
  const name = /"([^"]*)"/.exec(from)?.[1];
  const caller = decodeURIComponent(hasNumber(user) ? user : (name ?? user)).trim();
  return hasNumber(caller) ? caller : null;
}

/** An answer to a request. The tag marks the called side, where the request does not name it yet. */
export function buildResponse(request: string, status: string, tag: string): string {
  const to = pickHeader(request, 'To', 't');
  const headers = {
    Via: pickHeader(request, 'Via', 'v'),
    From: pickHeader(request, 'From', 'f'),
    To: to && !/;tag=/i.test(to) ? `${to};tag=${tag}` : to,
    'Call-ID': pickHeader(request, 'Call-ID', 'i'),
    CSeq: pickHeader(request, 'CSeq'),
    'Content-Length': '0',
  };
  const lines = Object.entries(headers).flatMap(([name, value]) => (value ? [`${name}: ${value}`] : []));
  return [`SIP/2.0 ${status}`, ...lines, '', ''].join('\r\n');
}
