import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Figure } from './figure.ts';

let folder: string;

export const start: Figure = {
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
