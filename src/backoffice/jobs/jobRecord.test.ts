import { expect, test } from 'vitest';
import type { Repair } from '../repairs/repair.ts';
import { readJob } from './jobRecord.ts';

test('the texts of a slip are there, whatever the service leaves out or sends in their place', () => {
  const sent = { id: 'r1', repairNumber: 1042, customerName: null, objectLabel: { de: 'Uhr' } };
  expect(readJob(sent as unknown as Repair, ['repairNumber', 'objectLabel', 'defect'])).toEqual({
    id: 'r1',
    status: '',
    customerName: '',
    repairNumber: '1042',
    objectLabel: '',
    defect: '',
    statusLog: [],
  });
});
