/*
 * Takes a package from a small web server through download, check and installation, and tries the
 * ways in which that has to fail. The variable `pos` is what the server's versions file publishes,
 * so a test sets it before it asks for anything. Packages go to one update folder, which has to be
 * gone after a refused or cancelled download. The progress mock is shared by the tests as well.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createUpdates } from './updates.ts';

// The installer here is Node, so the package is a program.
const content = `require('node:fs').writeFileSync(__filename + '.installed', 'yes');\n`;
/**
 * In capitals, while the computed digest is in small letters: the comparison must not mind.
 */
const sha256 = createHash('sha256').update(content).digest('hex').toUpperCase();
let folder: string;
let web: Server;
let base: string;
let pos: unknown;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'register-'));
  web = createServer(({ url }, answer) => {
    if (url === '/app-versions.json') answer.end(JSON.stringify({ other: 1, pos }));
    else if (url === '/slow.cjs') answer.write('half');
    else if (url === '/huge.cjs') answer.writeHead(200, { 'content-length': 2 ** 50 }).write('half');
    else answer.writeHead(200, { 'content-length': content.length }).end(content);
  }).listen(0, '127.0.0.1');
  await once(web, 'listening');
  base = `http://127.0.0.1:${(web.address() as AddressInfo).port}`;
});
afterAll(async () => {
  // The unfinished answers would otherwise keep the server from closing.
  web.closeAllConnections();
  web.close();
  await rm(folder, { recursive: true });
});

const progress = vi.fn();
const create = (installer?: string) =>
  createUpdates(join(folder, 'update'), progress, { versionsFile: `${base}/app-versions.json`, installer });

/**
 * A folder that does not exist counts as empty.
 */
const leftOnDisk = () => readdir(join(folder, 'update')).catch(() => []);

test('a package is fetched, checked and handed to the installer', async () => {
  pos = { version: '3.31', url: `${base}/register.cjs`, sha256 };
  const updates = create(process.execPath);
  expect(await updates.offered()).toEqual({ version: '3.31', url: `${base}/register.cjs`, size: '', sha256 });
  const answer = await updates.download(`${base}/register.cjs`, sha256);
  if ('failed' in answer) throw new Error(answer.failed);
  expect(progress).toHaveBeenLastCalledWith(content.length, content.length);
  await updates.install(answer.path);
  expect(await readFile(`${answer.path}.installed`, 'utf8')).toBe('yes');

  // The path has to be the very one that the last download answered with.
  await expect(updates.install('/bin/true')).rejects.toThrow('Only a package');
  // A new instance without an installer refuses before it looks at the path.
  await expect(create().install(answer.path)).rejects.toThrow('no installer');
});

// In the first row both digests are empty and thus equal, so emptiness itself must be refused. In
// the second they agree, and the package is fetched before its content gives it away. In the third
// the page's digest is right for the content, but not the published one, so nothing is fetched.
test.each([
  ['without a digest', { sha256: undefined }, ''],
  ['whose content is another', { sha256: 'ab' }, 'ab'],
  ['whose digest only the page knows', { sha256: 'ab' }, sha256],
])('a package %s is not installed', async (_name, published, asked) => {
  pos = { version: '3.31', url: `${base}/register.cjs`, ...published };
  // This instance has not asked for the versions yet; download does so itself.
  expect(await create().download(`${base}/register.cjs`, asked)).toMatchObject({ cancelled: false });
  expect(await leftOnDisk()).toEqual([]);
});

test('a package that would fill the disk is not fetched', async () => {
  pos = { version: '3.31', url: `${base}/huge.cjs`, sha256 };
  const answer = await create().download(`${base}/huge.cjs`, sha256);
  expect(answer).toEqual({ failed: expect.stringContaining('No room'), cancelled: false });
});

test('a download can be cancelled', async () => {
  pos = { version: '3.31', url: `${base}/slow.cjs`, sha256 };
  const updates = create();
  // Calls from the earlier tests would satisfy the wait below too early.
  progress.mockClear();
  const download = updates.download(`${base}/slow.cjs`, sha256);
  // 'half' has 4 bytes, and without a content-length the total is 0. Waiting for it makes sure
  // that the cancelling hits a download under way.
  await vi.waitFor(() => expect(progress).toHaveBeenCalledWith(4, 0));
  await updates.cancel();
  expect(await download).toMatchObject({ cancelled: true });
  expect(await leftOnDisk()).toEqual([]);
});
