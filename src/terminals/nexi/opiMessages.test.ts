/*
 * Checks the message layer without a terminal: framing, the XML of requests, the reading of
 * answers, replies to device requests and the masking of card numbers. Messages are literal
 * strings, and most expectations compare exact text, so a change in attribute order or spacing
 * shows here. Request ids and the collector of device lines are module state shared by the tests,
 * which is why ids are compared with each other and not with fixed values.
 */
import { expect, test, vi } from 'vitest';
import { withoutCardNumbers } from './cardNumbers.ts';
import { beginCollecting, buildDeviceResponse, endCollecting, handleDeviceRequest } from './deviceRequests.ts';
import { brandFromCardCircuit, parseCardResponse, parseServiceResponse } from './opiAnswers.ts';
import { frame, makeFrameReader } from './opiFrame.ts';
import { amountXml, cardServiceRequest, posData, serviceRequest } from './opiRequests.ts';

/**
 * The ampersand and the quotes in `workstationId` make the request test prove that attribute
 * values are escaped.
 */
const config = { terminalIp: '10.0.0.9', terminalPort: 4100, listenPort: 4102, workstationId: 'Bar & "Grill"' };
const request = { id: '7', xml: '<CardServiceRequest/>' };
/**
 * The parsers need a collector beside the XML. It is begun and ended at once because these cases
 * vary the XML alone.
 */
const answer = (xml: string) => {
  const ctx = beginCollecting('7', {}, () => {});
  endCollecting();
  return { xml, ctx };
};

test('frames arrive in any pieces, several at once, and none longer than allowed', () => {
  const messages: string[] = [];
  const errors: string[] = [];
  const read = makeFrameReader(
    (message) => messages.push(message),
    ({ message }) => errors.push(message),
  );
  const bytes = [...frame('Zürich'), ...frame(''), ...frame('<a/>')];
  // Seven, not six: the length counts UTF-8 bytes, and "ü" takes two.
  expect(bytes.slice(0, 4)).toEqual([0, 0, 0, 7]);
  // The first cut falls inside the length field and the second inside the text, two bytes before
  // its end. The last piece then completes three messages in one call, the empty one included.
  for (const piece of [bytes.slice(0, 3), bytes.slice(3, 9), bytes.slice(9)]) read(Uint8Array.from(piece));
  expect(messages).toEqual(['Zürich', '', '<a/>']);
  // 0x00400001 is 4194305, one above the limit. The reader drops all it holds, the stray 65 too,
  // so the next whole frame is read from its start.
  read(Uint8Array.from([0, 0x40, 0, 1, 65]));
  expect(errors).toEqual(['OPI: unplausible Nachrichtenlänge 4194305']);
  read(frame('<b/>'));
  expect(messages.at(-1)).toBe('<b/>');
});

test('a request names the register, its own number and the amount', () => {
  // The extra attributes begin with a space because they are appended to the tag as they are. Five
  // cents must come out as "0.05", with CHF as the default currency.
  const children = posData(config, 'fr', ' RequestTransactionInformation="true"') + amountXml(5);
  const { id, xml } = cardServiceRequest(config, 'CardPayment', children, ' ReferenceNumber="pos-1"');
  expect(xml).toMatch(
    new RegExp(
      `^<\\?xml version="1.0" encoding="utf-8"\\?><CardServiceRequest WorkstationID="Bar &amp; &quot;Grill&quot;" RequestID="${id}" RequestType="CardPayment" ReferenceNumber="pos-1" xmlns="[^"]+/IXRetail/namespace"><POSdata LanguageCode="fr" RequestTransactionInformation="true"><POSTimeStamp>\\d{4}-\\d\\d-\\d\\dT\\d\\d:\\d\\d:\\d\\d[+-]\\d\\d:\\d\\d</POSTimeStamp><ShiftNumber>1</ShiftNumber>.*</POSdata><TotalAmount Currency="CHF">0.05</TotalAmount></CardServiceRequest>$`,
    ),
  );
  // Card and service requests draw from one counter, so the very next request has the next number.
  expect(Number(serviceRequest(config, 'Login').id)).toBe(Number(id) + 1);
});

test.each([
  ['Debit Mastercard', 'mastercard'],
  ['V PAY', 'vpay'],
  ['PostFinance Card', 'postfinance'],
  ['Reka', 'reka'],
  ['', 'card'],
])('the circuit "%s" is %s', (circuit, brand) => expect(brandFromCardCircuit(circuit)).toBe(brand));

// Each answer is read against a requested 250. "2,50" gives 250 cents and therefore no tip, while
// the masked number yields its last four digits from `CardPAN`, as the authorisation names none.
// In the refusal, "05" from the diagnosis displaces "no", but the 7 is found only in the
// authorisation.
test.each<[string, string, object]>([
  [
    'a charge without tip, with the amount in Swiss writing',
    '<CardServiceResponse OverallResult="Success" RequestType="CardPayment"><TotalAmount>2,50</TotalAmount><Authorisation TrxReferenceNumber="9" TimeStamp="2026-03-01T10:00:00+01:00"/><CardPAN>411111XXXXXX1111</CardPAN></CardServiceResponse>',
    {
      approved: true,
      card: {
        terminalRef: '9',
        approvalCode: '',
        cardLast4: '1111',
        capturedAt: '2026-03-01T09:00:00.000Z',
        terminalTipExtraCents: 0,
      },
    },
  ],
  [
    'no charge without something to know it by',
    '<CardServiceResponse OverallResult="Success"><Authorisation ApprovalCode=""/></CardServiceResponse>',
    { approved: false, overallResult: 'Success' },
  ],
  [
    'a refusal with its reasons, that of the diagnosis first',
    '<CardServiceResponse OverallResult="Failure"><Authorisation HostDeclineReason="no" TerminalDeclineReason="7"/><Diagnosis HostDeclineReason="05"/></CardServiceResponse>',
    { approved: false, declineInfo: 'Failure host=05 terminal=7' },
  ],
  ['an answer that says nothing', '<CardServiceResponse/>', { approved: false, declineInfo: 'Failure' }],
])('%s', (_, xml, result) => expect(parseCardResponse(request, answer(xml), 250)).toMatchObject(result));

test('a status is read from its plain elements', () => {
  // `Odd` has an attribute and is left out. The doubly escaped "&amp;lt;" must lose one level
  // only, ending as "&lt;" and not as "<".
  const xml =
    '<ServiceResponse OverallResult="Success"><OverallStatus><TerminalID> 28 </TerminalID><Odd a="1">x</Odd><AppVersion>4 &amp;lt; 5</AppVersion></OverallStatus></ServiceResponse>';
  expect(parseServiceResponse(request, answer(xml))).toMatchObject({
    success: true,
    status: { TerminalID: '28', AppVersion: '4 &lt; 5' },
  });
});

// The line printed after `endCollecting` still lands in the same collector, so a late receipt line
// is not lost. `touch` counts three calls, one for each print, the late one included. The escape
// character turns into a space, and the empty `TextLine` adds no entry.
test('lines of the terminal belong to the running exchange or the last one, and bring no printer commands', () => {
  const touch = vi.fn();
  const ctx = beginCollecting('7', {}, touch);
  const print = (target: string, line: string) =>
    handleDeviceRequest(
      `<DeviceRequest OutDeviceTarget="${target}"><TextLine>${line}</TextLine><TextLine/></DeviceRequest>`,
    );
  print('Printer', 'Danke\u001bp0');
  print('JournalPrinter', 'Beleg');
  endCollecting();
  print('Printer', ' bis bald ');
  expect([ctx.cardholderReceipt, ctx.merchantReceipt]).toEqual([['Danke p0', ' bis bald '], ['Beleg']]);
  expect(touch).toHaveBeenCalledTimes(3);
});

// Input without output is answered with Failure, while input beside an output does not spoil the
// Success. A request that names its workstation gets that name back, escaped once; otherwise the
// given "Kasse" stands in.
test.each([
  ['OutDeviceTarget="Printer" InDeviceTarget="Keys"', 'Success', ['Output', 'Input']],
  ['InDeviceTarget="Keys"', 'Failure', ['Input']],
  ['WorkstationID="a &amp; b"', 'Success', []],
])('a device request with %s is answered with %s', (fields, result, children) => {
  const response = buildDeviceResponse(`<DeviceRequest ${fields}/>`, 'Kasse');
  expect(response).toContain(`WorkstationID="${fields.startsWith('Work') ? 'a &amp; b' : 'Kasse'}"`);
  expect(response).toContain(`RequestType="Output" OverallResult="${result}"`);
  expect([...response.matchAll(/<(Output|Input) /g)].map(([, name]) => name)).toEqual(children);
});

// The last four digits stay readable, and spaces and X keep their places. The number ending in
// 1112 fails the Luhn check that the one ending in 1111 passes, and in a text line it stays as it
// is.
test.each([
  ['<CardPAN>4111111111111111</CardPAN>', '<CardPAN>************1111</CardPAN>'],
  ['MaskedCardNumber="411111XXXXXX1111"', 'MaskedCardNumber="******XXXXXX1111"'],
  ['<TextLine>Visa 4111 1111 1111 1111 gültig</TextLine>', '<TextLine>Visa **** **** **** 1111 gültig</TextLine>'],
  ['<TextLine>Beleg 4111111111111112</TextLine>', '<TextLine>Beleg 4111111111111112</TextLine>'],
])('%s is stored as %s', (message, stored) => expect(withoutCardNumbers(message)).toBe(stored));
