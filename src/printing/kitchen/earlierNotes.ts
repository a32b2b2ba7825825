import { isRecord, recordsOf, textOf } from '../../platform/outsideData.ts';
import { inOneStep, storedRecords } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { takeOverUntold, type Untold } from './untold.ts';

/*
 * An earlier version kept a record of each order, with what its kitchen was still to get. Whatever the last power cut left there
 * is offered like any other note.
 */

/** Staff see to these themselves, or the order lists them no longer. */
const SETTLED = ['told', 'left'];

const records = storedRecords<Omit<Untold, 'orderId'>[]>('kitchen_record_v3:', (value) =>
  isRecord(value)
    ? recordsOf(value.due)
        .filter(({ by }) => !SETTLED.includes(textOf(by)))
        .map(({ key, by, at, lines }) => ({
          key: textOf(key),
          by: by === 'auto' ? 'others' : 'save',
          at: Number(at),
          before: [],
          after: recordsOf(lines) as OrderLine[],
        }))
    : undefined,
);

export async function takeOverEarlierNotes(): Promise<void> {
  await surely(records.read);
  await inOneStep(() => {
    for (const orderId of records.names()) {
      takeOverUntold((records.current(orderId) ?? []).map((note) => ({ ...note, orderId })));
      void records.change(orderId, () => null);
    }
  });
}
