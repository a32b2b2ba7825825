import { expect, test } from 'vitest';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { joinEarlierRecords, recordByCounts } from './earlierRecords.ts';
import {
  type DueNote,
  followed,
  type KitchenRecord,
  lackingOf,
  parted,
  unitsOf,
  withLeft,
  withNote,
  withOthersPrint,
  withoutIds,
  withoutNote,
  withPrint,
} from './kitchenRecord.ts';

const line = (id: string, productName: string, quantity = 1): OrderLine => ({ id, productName, quantity });
const [soup, tea, secondTea] = [line('1', 'Suppe'), line('2', 'Tee'), line('3', 'Tee')];
const NEW: KitchenRecord = { ts: 0, due: [] };
const note = (by: DueNote['by'], ...lines: OrderLine[]): DueNote => ({ key: by, by, at: 0, lines });
const names = (lines: readonly OrderLine[]) => lines.map(({ quantity, productName }) => `${quantity} ${productName}`);

/** A soup and a tea were printed, and the bar's printer was off. */
const owed = withPrint(withNote(NEW, note('print', tea)), [soup, tea], [], 1);

test.each<[what: string, record: KitchenRecord, items: OrderLine[], lacking: string[]]>([
  ['nothing was printed', NEW, [soup, tea], ['1 Suppe', '1 Tee']],
  ['staff are asked about what failed', owed, [soup, tea], []],
  ['the same is ordered once more meanwhile', owed, [soup, tea, secondTea], ['1 Tee']],
  ['what failed has gone elsewhere, and the same is ordered anew', owed, [soup, secondTea], ['1 Tee']],
  ['the same lines as a sale without network has them', owed, [soup, tea].map(({ id: _id, ...each }) => each), []],
  ['staff leave it to the next bon', withNote(withoutNote(owed, 'print'), note('closed', tea)), [soup, tea], ['1 Tee']],
  ['staff see to it themselves', withNote(withoutNote(owed, 'print'), note('told', tea)), [soup, tea], []],
  ['a write brings more', withNote(owed, note('save', secondTea)), [soup, tea, secondTea], ['1 Tee']],
  ['others have ordered more', withOthersPrint(owed, [soup, tea, secondTea], [], 2), [soup, tea, secondTea], []],
  ['others have ordered what waits', withOthersPrint(NEW, [soup, tea], [tea], 2), [soup, tea], ['1 Tee']],
])('what prints is the difference between the order and its record: %s', (_what, record, items, lacking) => {
  expect(names(lackingOf(record, items))).toEqual(lacking);
});

test('a guest who pays takes along what is due of his dish, and leaves the same dish of another one alone', () => {
  const both = withPrint(withNote(NEW, note('print', secondTea)), [soup, tea, secondTea], [], 1);
  const pay = (id: string) => parted(both, { paid: [{ id, key: 'Tee||||', qty: 1 }], since: 1 });
  const [paidPrinted, paidDue] = [pay('2'), pay('3')];
  expect([
    paidPrinted.share.printed.length,
    paidPrinted.share.due,
    names(lackingOf(paidPrinted.left, [soup, secondTea])),
  ]).toEqual([1, [], []]);
  expect([paidDue.share.printed, names(paidDue.share.due), names(lackingOf(paidDue.left, [soup, tea]))]).toEqual([
    [],
    ['1 Tee'],
    [],
  ]);
});

test('where guests have taken one of two along, it is off their line, and the same dish of others stays', () => {
  const record = withPrint(NEW, [line('2', 'Tee', 2), secondTea], [], 1);
  const { printed } = followed(record, [tea, secondTea], 2);
  expect(printed?.units.map(({ id, qty }) => [id, qty])).toEqual([
    ['2', 1],
    ['3', 1],
  ]);
  expect(printed?.gone).toMatchObject([{ id: '2', qty: 1 }]);
});

test('what was never printed goes along with its line, also when the order was read since; the same ordered anew stays', () => {
  const record = withNote(withPrint(NEW, [soup], [], 5), note('save', tea, secondTea));
  const move = (line: OrderLine) => parted(record, { paid: unitsOf([line]), since: 1 });
  expect([move(tea).share.due, move(tea).left.due[0]?.lines]).toEqual([[tea], [secondTea]]);
  expect(move({ ...tea, id: 'earlier' }).share.due).toEqual([]);
});

test('what an order lists no longer stays due, whatever prints of the order, until somebody learns where it has gone', () => {
  const cut = withLeft(withNote(NEW, note('auto', soup, tea)), 'auto', [soup]);
  const printed = withPrint(withoutNote(cut, 'auto'), [soup], [], 5);
  const { share, left } = parted(printed, { paid: withoutIds(unitsOf([tea])), since: 1 });
  expect([names(share.due), left.due, share.printed]).toEqual([['1 Tee'], [], []]);
  const renamed = [soup, { ...tea, id: 'of the part' }];
  expect(withLeft(withNote(NEW, note('sale', soup, tea)), 'sale', renamed).due).toHaveLength(1);
});

test('a dish that somebody wants otherwise is still known, and the same as it was is ordered anew', () => {
  const changed = { ...soup, note: 'ohne Brot' };
  const record = followed(withPrint(NEW, [soup], [], 1), [changed], 2);
  expect(record.printed?.units).toEqual([{ id: '1', key: 'Suppe||||', qty: 0, was: 1 }]);
  expect(lackingOf(record, [changed, line('4', 'Suppe')])).toHaveLength(2);
  expect(followed(record, [soup], 3).printed?.units).toEqual([{ id: '1', key: 'Suppe||||', qty: 1 }]);
});

test('the next print settles what staff had left to it', () => {
  const closed = withNote(withPrint(NEW, [soup], [], 1), note('closed', tea));
  expect(followed(withPrint(closed, [soup, tea], [], 2), [soup, tea], 3).due).toEqual([]);
  expect(withPrint(closed, [soup, tea], [tea], 2).due).toEqual(closed.due);
});

test('what lay in two records goes on as one', () => {
  const print = {
    ts: 5,
    lines: aggregate([soup, tea]),
    ids: { 1: 1, 2: 1, 3: 1 },
    keys: { 1: 'Suppe||||', 2: 'Tee||||', 3: 'Kuchen||||' },
    paidOff: ['guest', 'due:x'],
  };
  const asked = { key: 'bar', by: 'print', at: 7, lines: [tea], isCounted: true } as const;
  const lost = { key: 'lost', by: 'save', at: 7, lines: [soup], countedOn: ['table'] } as const;
  const { table, lost: write } = joinEarlierRecords(
    { table: recordByCounts(print) },
    { table: [{ ...asked, lines: [tea] }], lost: [{ ...lost, lines: [soup], countedOn: ['table'] }] },
  );
  expect(table).toMatchObject({ ts: 7, printed: { units: [{ id: '3', qty: 0, was: 1 }], paidOff: ['guest'] } });
  expect(table?.due.map(({ key, by }) => [key, by])).toEqual([
    ['bar', 'print'],
    ['lost', 'unclear'],
  ]);
  expect(write?.due).toMatchObject([{ key: 'lost', by: 'save' }]);
});
