/*
 * Builds the host, runs it as a process of its own and judges it from outside: by what it prints,
 * what lies in its data folder and what it answers over its WebSocket. The tests share one data
 * folder and build on the order they stand in, so each ends its hosts before the next begins.
 * Every process is also noted in a list, from which the last hook kills whatever a failed test
 * left running.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmod, mkdtemp, readdir, rm, stat, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { createBirpc } from 'birpc';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { HostFunctions } from './functions.ts';
import { SET_ASIDE } from './setAside.ts';
import { openStorage } from './storage.ts';
import { deserialize, type HostEvents, serialize } from './wire.ts';

// The program as it is started in a shop, on a demonstration.
const built = resolve('node_modules/.cache/host');
let dataDir: string;
const started: ChildProcess[] = [];
beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'register-'));
  await build({ configFile: 'vite.host.config.ts', logLevel: 'error', build: { outDir: built } });
});
afterAll(async () => {
  for (const program of started) program.kill('SIGKILL');
  await rm(dataDir, { recursive: true, maxRetries: 5 });
});

/** Starts the host, by way of another command if need be. It has said all when it runs or has ended. */
async function start([command = process.execPath, ...args]: string[] = []) {
  // Port 0 lets the system choose a free port, so the address has to be read from the output.
  const program = spawn(command, [...args, join(built, 'main.js')], {
    env: { ...process.env, DATA: dataDir, PORT: '0', SERVICE: 'http://127.0.0.1:9', CI: '1' },
  });
  started.push(program);
  let said = '';
  const isDone = new Promise<void>((done) => {
    for (const output of [program.stdout, program.stderr])
      output.on('data', (text) => {
        said += text;
        if (said.includes('The register is at')) done();
      });
    // A host that finds the folder taken never prints the awaited words, so its end counts as
    // well.
    program.once('close', () => done());
  });
  await isDone;
  const url = /at (http:\S+)/.exec(said)?.[1] ?? '';
  // The wait for the end is set up before the signal goes out, so the end cannot be missed.
  return { said, url, end: (signal: NodeJS.Signals) => Promise.all([once(program, 'close'), program.kill(signal)]) };
}

test('one host holds a folder until it ends, however it ends', async () => {
  // A fresh temporary folder is already private; opening it first shows that the host closes it.
  await chmod(dataDir, 0o755);
  const first = await start();
  if (process.platform !== 'win32') expect((await stat(dataDir)).mode & 0o777).toBe(0o700);
  expect((await start()).said).toMatch(/^The register is already running at http:/);
  // SIGKILL leaves no time to tidy up, so the next host finds the note of a dead one and must
  // start all the same.
  await first.end('SIGKILL');
  const next = await start();
  expect(next.said).toMatch(/^The register is at/);
  await next.end('SIGTERM');
});

test('what cannot be read is set aside, with a word about it, and the register starts', async () => {
  const store = join(dataDir, 'store');
  const before = openStorage(store);
  await before.write({ queue: 'x'.repeat(100_000) });
  await before.close();
  await truncate(join(store, 'data.mdb'), 8192); // whoever reads on ends with a bus error
  await writeFile(join(dataDir, 'credentials.json'), '{"auth_token":"a');

  const host = await start();
  expect(host.said).toMatch(/storage could not be read.*never sent.*\n.*sign-in.*\nThe register is at/);
  await host.end('SIGTERM');
  const aside = (await readdir(dataDir)).filter((name) => name.includes('unreadable'));
  // One is the storage, the other the sign-in file.
  expect(aside).toHaveLength(2);
  const after = openStorage(store);
  const told = await after.readAll(SET_ASIDE);
  expect(Object.keys(told).sort()).toEqual(aside.map((name) => SET_ASIDE + join(dataDir, name)).sort());
  await after.close();
  const again = await start();
  // The pattern is tied to the start of the output, so a repeated word about the files set aside
  // would fail here.
  expect(again.said).toMatch(/^The register is at/);
  await again.end('SIGTERM');
});

test.skipIf(process.platform === 'win32')('a full disk refuses writes, and the host goes on', async () => {
  // No file may grow past half a megabyte, which is the same to whoever writes it.
  const refused = 'data:text/javascript,process.on("SIGXFSZ",()=>{})';
  // The shell sets the limit and then becomes Node, with main.js as the last argument. Growing
  // past the limit raises SIGXFSZ, which would end the process; with a listener the write fails
  // with an error instead.
  const host = await start(['sh', '-c', 'ulimit -f 1000; exec "$0" "$@"', process.execPath, '--import', refused]);
  // The host refuses an upgrade whose origin is not its own address.
  const socket = new WebSocket(`${host.url.replace('http', 'ws')}/host?page=one`, { origin: host.url });
  await once(socket, 'message');
  const diskChanged = vi.fn();
  const { read, write } = createBirpc<HostFunctions, Partial<HostEvents>>(
    { diskChanged },
    {
      post: (data) => socket.send(data),
      on: (receive) => socket.on('message', receive),
      serialize,
      deserialize,
    },
  );
  await write({ sale: 'Zopf' });
  // Two million characters exceed the limit each time; repeating it shows that one refusal does
  // not block the next write.
  for (let time = 0; time < 3; time++) await expect(write({ menu: 'x'.repeat(2_000_000) })).rejects.toThrow();
  await vi.waitFor(() => expect(diskChanged).toHaveBeenLastCalledWith('full'));
  expect(await read('sale')).toBe('Zopf');
  await host.end('SIGTERM');
});
