import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { typePin } from '../journeys/shop.ts';
import type { Figure } from './figure.ts';
import { openingTime, openSlowPage } from './slowPage.ts';

let folder: string;

export const hostStart: Figure = {
  name: 'npm start, until the register can be opened',
  prepare: () => {
    folder = mkdtempSync(join(tmpdir(), 'register-'));
  },
  run: async () => {
    const register = spawn(process.execPath, ['tools/start.mjs'], {
      env: { ...process.env, CI: 'true', PORT: '0', DATA: folder },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    await once(register.stdout, 'data');
    register.kill('SIGKILL');
    await once(register, 'exit');
  },
  runs: 3,
  limit: { name: 'what nobody waits for', milliseconds: 2000 },
  finish: () => rmSync(folder, { recursive: true }),
};

let slow: Awaited<ReturnType<typeof openSlowPage>>;
const atOnce = { name: 'what a cashier takes for at once', milliseconds: 1500 };

export const pageStart: Figure = {
  name: 'Opening the page in a slow browser, until staff can sign in',
  prepare: async () => {
    slow = await openSlowPage();
    await slow.page.goto('/');
  },
  run: () => openingTime(slow.page, 'Sandra Keller'),
  runs: 5,
  limit: atOnce,
};

export const sellingStart: Figure = {
  name: 'The same with somebody signed in, until a product can be tapped',
  prepare: async () => {
    await slow.page.getByRole('button', { name: 'Sandra Keller' }).click();
    await typePin(slow.page, '1111');
    await slow.page.getByRole('button', { name: 'Espresso' }).first().waitFor();
  },
  run: () => openingTime(slow.page, 'Espresso'),
  runs: 5,
  limit: atOnce,
  finish: () => slow.close(),
};
