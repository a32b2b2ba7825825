import { mkdtempSync, rmSync } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openStorage } from '../host/storage.ts';
import type { Figure } from './figure.ts';

const sale = JSON.stringify({ items: Array(20).fill({ productName: 'Buttergipfel', quantity: 2, cents: 180 }) });
let folder: string;
let storage: ReturnType<typeof openStorage>;
let file: FileHandle;
let count = 0;

export const storageWrite: Figure = {
  name: 'Writing a sale to the storage',
  prepare: async () => {
    folder = mkdtempSync(join(tmpdir(), 'register-'));
    storage = openStorage(join(folder, 'store'));
    file = await open(join(folder, 'file'), 'w');
  },
  run: () => storage.write({ [`sale-${++count}`]: sale }),
  peer: {
    name: 'the same text written to a file and synced',
    run: async () => {
      await file.write(sale);
      await file.datasync();
    },
  },
  finish: async () => {
    await storage.close();
    await file.close();
    rmSync(folder, { recursive: true });
  },
};
