import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmod, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { build } from 'vite';
import { beforeAll, expect, test } from 'vitest';

const onLinux = process.platform === 'linux';
const built = resolve('node_modules/.cache/folder-lock');
beforeAll(() => build({ configFile: false, logLevel: 'error', build: { ssr: 'host/folderLock.ts', outDir: built } }));

/** Asks for the folder in a process of its own; "true" is said by whoever has it. */
function take(folder: string) {
  const program = `import('${join(built, 'folderLock.js')}').then(async ({ lockFolder }) => {
    console.log(await lockFolder(${JSON.stringify(folder)})); setInterval(() => {}, 1000); })`;
  const asker = spawn(process.execPath, ['-e', program]);
  const said = once(asker.stdout, 'data').then(([text]) => String(text).trim());
  return { said, end: () => Promise.all([once(asker, 'close'), asker.kill('SIGKILL')]) };
}

test.runIf(onLinux)('of many who ask at once never two hold a folder, and one that died leaves it free', async () => {
  const folder = await mkdtemp(join(tmpdir(), `register-${'long-'.repeat(20)}`));
  await take(folder).end(); // in the middle of it
  const dead = take(folder);
  expect(await dead.said).toBe('true');
  await dead.end();
  const askers = Array.from({ length: 8 }, () => take(folder));
  const holders = (await Promise.all(askers.map(({ said }) => said))).filter((said) => said === 'true');
  expect(holders.length).toBeLessThan(2);
  await Promise.all(askers.map(({ end }) => end()));
  await sleep(50);
  const next = take(folder);
  expect(await next.said).toBe('true');
  await next.end();
  await rm(folder, { recursive: true });
});

// Only the administrator can start a program as somebody else.
test.runIf(onLinux && process.getuid?.() === 0)('another account cannot keep the register from starting', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'register-'));
  await chmod(folder, 0o700);
  const first = take(folder);
  expect(await first.said).toBe('true');
  // Whatever names without a file this one holds can be read by everybody.
  const names = (await readFile('/proc/net/unix', 'utf8')).match(/@register[^@\s]*/g) ?? [];
  await first.end();
  const takeNames = `const { createServer } = require('net');
    for (const name of ${JSON.stringify(names)}) createServer().on('error', () => {}).listen('\\0' + name.slice(1));
    console.log('done'); setInterval(() => {}, 1000);`;
  const other = spawn(process.execPath, ['-e', takeNames], { uid: 65534, cwd: '/' });
  await once(other.stdout, 'data');
  const next = take(folder);
  expect(await next.said).toBe('true');
  await Promise.all([next.end(), other.kill()]);
  await rm(folder, { recursive: true });
});
