import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm, stat, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, request, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import fastify from 'fastify';
import { Server as EventServer } from 'socket.io';
import { io } from 'socket.io-client';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type HostOptions, startHost } from './host.ts';
import { admitOwnPageOnly } from './ownPage.ts';

let dataDir: string;
let service: Server;
let events: EventServer;
let host: Awaited<ReturnType<typeof startHost>>;
let options: HostOptions;
const asked: IncomingMessage[] = [];

/** Does at each path what a service in trouble does. */
const answers: Record<string, Parameters<typeof createServer>[1]> = {
  '/echo': (question, answer) => {
    answer.writeHead(201, { 'set-cookie': 'session=1', 'x-more': 'yes', connection: 'x-hop', 'x-hop': '1' });
    question.pipe(answer);
  },
  '/busy': (_, answer) => answer.writeHead(503).end('{"error":"busy"}'),
  '/empty': (_, answer) => answer.writeHead(204).end(),
  '/hung-up': (question) => question.resume().on('end', () => question.socket.destroy()),
  '/cut-off': (_, answer) => {
    answer.writeHead(200, { 'content-length': 100 }).write('{"id":');
    setTimeout(() => answer.destroy(), 20);
  },
};

beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'register-'));
  service = createServer((question, answer) => {
    asked.push(question);
    answers[question.url ?? '']?.(question, answer as never);
  });
  events = new EventServer(service);
  service.listen(0, '127.0.0.1');
  await once(service, 'listening');
  const { port } = service.address() as AddressInfo;
  await writeFile(join(dataDir, 'index.html'), '<!doctype html><head><title>Kasse</title></head>');
  options = {
    port: 0,
    dataDir,
    pageDir: dataDir,
    service: `http://127.0.0.1:${port}`,
    voiceServers: ['wss://voice.example'],
    scripts: { 'maker.js': 'globalThis.Maker = {}' },
  };
  host = await startHost(options);
});
afterAll(async () => {
  await host.close();
  await events.close();
  await rm(dataDir, { recursive: true });
});

describe('the way to the service', () => {
  const ask = (path: string, init?: RequestInit) => fetch(`${host.url}/service${path}`, init);

  test('requests and answers pass whole, without cookies and what belongs to one connection', async () => {
    const answer = await ask('/echo', {
      method: 'POST',
      body: 'Zürich',
      headers: { authorization: 'Bearer x', cookie: 'other=program' },
    });
    expect([answer.status, await answer.text(), answer.headers.get('x-more')]).toEqual([201, 'Zürich', 'yes']);
    expect([answer.headers.get('set-cookie'), answer.headers.get('x-hop')]).toEqual([null, null]);
    const { headers } = asked.at(-1) ?? {};
    expect(headers).toMatchObject({ authorization: 'Bearer x', host: new URL(options.service).host });
    expect(headers).not.toHaveProperty('cookie');
  });

  test.each([
    ['/busy', 503],
    ['/empty', 204],
  ])('what the service answers at %s is its own word, asked for once', async (path, status) => {
    const before = asked.length;
    const answer = await ask(path);
    expect([answer.status, answer.headers.get('x-no-answer'), asked.length - before]).toEqual([status, null, 1]);
  });

  test.each(['/hung-up', '/cut-off'])(
    'an answer that breaks off at %s is none, and nothing is sent twice',
    async (path) => {
      // The second request finds a connection that is already in use, where a browser would try again.
      for (let time = 0; time < 2; time++) {
        await ask('/empty');
        const before = asked.length;
        const answer = await ask(path, { method: 'POST', body: '{}' });
        expect([answer.status, answer.headers.get('x-no-answer'), asked.length - before]).toEqual([502, '1', 1]);
      }
    },
  );

  test('a picture that hangs is given up', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    const picture = ask('/hangs', { headers: { 'sec-fetch-dest': 'image' } });
    await once(service, 'request');
    vi.advanceTimersByTime(10_000);
    vi.useRealTimers();
    expect((await picture).status).toBe(502);
  });

  test('a service out of reach is no answer', async () => {
    const other = await startHost({ ...options, dataDir: join(dataDir, 'other'), service: 'http://127.0.0.1:9' });
    const answer = await fetch(`${other.url}/service/pos/orders`, { method: 'POST' });
    expect([answer.status, answer.headers.get('x-no-answer')]).toEqual([502, '1']);
    await other.close();
  });

  test('events come through, from each namespace', async () => {
    events.on('connection', (socket) => socket.emit('hello', 'main'));
    events.of('/public').on('connection', (socket) => socket.on('ask', (text, answer) => answer(`public ${text}`)));
    const way = {
      path: '/service/socket.io',
      transports: ['websocket'],
      forceNew: true,
      extraHeaders: { origin: host.url },
    };
    const main = io(host.url, way);
    const open = io(`${host.url}/public`, way);
    expect(await new Promise((resolve) => main.on('hello', resolve))).toBe('main');
    expect(await open.emitWithAck('ask', 'ü')).toBe('public ü');
    main.close();
    open.close();
  });

  test('a page hears at once that the service sends no events, and so tries again soon', async () => {
    const other = await startHost({ ...options, dataDir: join(dataDir, 'other'), service: 'http://127.0.0.1:1' });
    const channel = io(other.url, {
      path: '/service/socket.io',
      transports: ['websocket'],
      reconnection: false,
      extraHeaders: { origin: other.url },
    });
    const { message } = await new Promise<Error>((resolve) => channel.on('connect_error', resolve));
    expect(message).toBe('websocket error');
    channel.close();
    await other.close();
  });
});

test('what the service hands out is for the page to read, never to run', async () => {
  const opened = (path: string, use: string) => fetch(host.url + path, { headers: { 'sec-fetch-dest': use } });
  const before = asked.length;
  for (const use of ['document', 'iframe', 'script', 'worker', 'object']) {
    const refused = await opened('/service/echo', use);
    expect([refused.status, await refused.text()]).toEqual([403, expect.stringContaining('href="/"')]);
  }
  expect((await opened('/%73ervice/echo', 'empty')).status).toBe(403);
  expect(asked.length).toBe(before);
  const { headers } = await opened('/service/empty', 'image');
  expect([headers.get('content-security-policy'), headers.get('x-content-type-options')]).toEqual([
    'sandbox',
    'nosniff',
  ]);
});

test('the browser keeps the built files, whose names change with their content, and asks for all others', async () => {
  await mkdir(join(dataDir, 'assets'));
  for (const name of ['assets/App-1.js', 'gallery.html']) await writeFile(join(dataDir, name), '');
  const kept = async (path: string) => (await fetch(host.url + path)).headers.get('cache-control');
  expect(await kept('/assets/App-1.js')).toBe('public, max-age=31536000, immutable');
  expect(await kept('/gallery.html')).toBe('no-cache');
});

test('what is stored is for the page to read, never to run', async () => {
  const address = `${host.url}/stored/menu`;
  const headers = { 'content-type': 'application/octet-stream' };
  expect((await fetch(address, { method: 'PUT', body: 'alert(1)', headers })).status).toBe(204);
  const stored = await fetch(address);
  expect(await stored.text()).toBe('alert(1)');
  const told = ['content-type', 'x-content-type-options'].map((name) => stored.headers.get(name));
  expect(told).toEqual(['application/octet-stream', 'nosniff']);
  // Nor does anybody get it by typing its address, at a locked register for instance.
  for (const use of ['document', 'script']) {
    const refused = await fetch(address, { headers: { 'sec-fetch-dest': use } });
    expect([refused.status, await refused.text()]).toEqual([403, expect.stringContaining('href="/"')]);
  }
});

test('the page runs scripts of the host alone, those that belong to the device first, and talks to the voice kit alone', async () => {
  const page = await fetch(host.url);
  const [, added = ''] = /<head>.*<script src="(.+?)"><\/script>.*<title>/.exec(await page.text()) ?? [];
  const script = await fetch(host.url + added);
  expect([script.headers.get('content-type'), await script.text()]).toEqual([
    expect.stringContaining('text/javascript'),
    'globalThis.Maker = {}',
  ]);
  // Whoever has opened it, or was opened by it, has no hold of its window.
  expect(page.headers.get('cross-origin-opener-policy')).toBe('same-origin');
  const policy = page.headers.get('content-security-policy')?.split('; ');
  expect(policy).toEqual(expect.arrayContaining(["default-src 'self'", "connect-src 'self' wss://voice.example"]));
  expect((await fetch(`${host.url}/scripts/toString`)).status).toBe(404);
});

const upgrade = {
  connection: 'upgrade',
  upgrade: 'websocket',
  'sec-websocket-version': '13',
  'sec-websocket-key': 'dGhlIHNhbXBsZSBub25jZQ==',
};

describe('who may use the host', () => {
  const status = (path: string, headers: Record<string, string>): Promise<number | undefined> =>
    new Promise((resolve, reject) => {
      const question = request(host.url + path, { headers, agent: false });
      question.on('response', (answer) => resolve(answer.resume().statusCode));
      question.on('upgrade', (answer, socket) => {
        socket.destroy();
        resolve(answer.statusCode);
      });
      question.on('error', reject).end();
    });
  const port = () => new URL(host.url).port;

  test.each([
    ['the register page', {}, 200],
    ['a page under its other name', { host: 'localhost:PORT', 'sec-fetch-site': 'same-origin' }, 403],
    ['a page in a browser full of other cookies', { cookie: 'x'.repeat(700_000) }, 200],
    ['a page of another port', { 'sec-fetch-site': 'same-site' }, 403],
    ['another site', { 'sec-fetch-site': 'cross-site' }, 403],
    ['another site in an old browser', { origin: 'https://evil.example' }, 403],
    ['a name bent to this address', { host: 'evil.example:PORT' }, 403],
    ['another port in the name', { host: '127.0.0.1:80' }, 403],
  ])('requests of %s', async (_name, headers, expected) => {
    const own = Object.fromEntries(
      Object.entries(headers).map(([name, value]) => [name, value.replace('PORT', port())]),
    );
    expect(await status('/service/empty', own)).toBe(expected === 200 ? 204 : expected);
    expect(await status('/running', own)).toBe(expected);
  });

  test('whoever opens it by its other name is led to the one name that it has', async () => {
    const headers = { host: `localhost:${port()}`, 'sec-fetch-mode': 'navigate', 'sec-fetch-site': 'cross-site' };
    const [opened] = await once(request(host.url, { headers }).end(), 'response');
    expect([opened.statusCode, opened.headers.location]).toEqual([302, `${host.url}/`]);
  });

  test('a browser leaves the port 80 out', async () => {
    const app = fastify();
    const listensAt = admitOwnPageOnly(app, []);
    app.get('/', async () => 'register');
    const url = await app.listen({ port: 0, host: '127.0.0.1' });
    listensAt('http://127.0.0.1:80');
    const headers = { host: '127.0.0.1', origin: 'http://127.0.0.1' };
    const [answer] = await once(request(url, { headers }).end(), 'response');
    expect(answer.statusCode).toBe(200);
    await app.close();
  });

  test.each([
    ['the register page', 'http://127.0.0.1:PORT', 101],
    ['a page of another port', 'http://127.0.0.1:1', 403],
    ['another site', 'https://evil.example', 403],
    ['a program without a page', undefined, 403],
  ])('connections of %s', async (_name, origin, expected) => {
    for (const path of ['/host?page=', '/service/socket.io/?EIO=4&transport=websocket']) {
      const own = origin && { origin: origin.replace('PORT', port()) };
      expect(await status(path, { ...upgrade, ...own })).toBe(expected);
    }
  });
});

test.each([
  ['cannot be written', (folder: string) => mkdir(join(folder, 'pages.json.new'), { recursive: true })],
  ['are no list', (folder: string) => writeFile(join(folder, 'pages.json'), 'null')],
])('notes that %s keep nobody from the register', async (_name, spoil) => {
  const folder = await mkdtemp(join(dataDir, 'notes-'));
  await mkdir(join(folder, 'running.json'));
  await spoil(folder);
  const other = await startHost({ ...options, dataDir: folder });
  const page = new WebSocket(`${other.url.replace('http', 'ws')}/host?page=first`, { origin: other.url });
  expect(String((await once(page, 'message'))[0])).toBe('welcome');
  page.close();
  await other.close();
});

// Only the administrator can start a program as somebody else.
test.runIf(process.platform === 'linux' && process.getuid?.() === 0)(
  'a program of another account is refused, whatever it claims to be',
  async () => {
    const claim = (path: string, headers: object) => `
      const say = ({ statusCode }) => { console.log(statusCode); process.exit(); };
      require('http').get('${host.url}${path}', { headers: ${JSON.stringify(headers)} }).on('upgrade', say).on('response', say);`;
    const answerTo = async (uid: number, program: string) => {
      const [said] = await once(spawn(process.execPath, ['-e', program], { uid, cwd: '/' }).stdout, 'data');
      return Number(said);
    };
    const connects = claim('/host?page=', { ...upgrade, origin: host.url });
    const asks = claim('/service/empty', {});
    expect([await answerTo(0, connects), await answerTo(65534, connects)]).toEqual([101, 403]);
    expect([await answerTo(0, asks), await answerTo(65534, asks)]).toEqual([204, 403]);
    // Nor can it keep the register's own page out with connections that say nothing.
    const crowds = `
      let left = 100;
      const { port, hostname } = new URL('${host.url}');
      for (let at = left; at; at--) require('net').connect(port, hostname).on('error', () => {}).resume().on('close', () => {
        if (--left === 0) console.log(0);
      });`;
    expect(await answerTo(65534, crowds)).toBe(0);
  },
);

test('only the newest page holds the register, also after a restart of the host', async () => {
  /** "welcome", or the code with which the host closed. */
  const open = async (page: string) => {
    const socket = new WebSocket(`${host.url.replace('http', 'ws')}/host?page=${page}`, { origin: host.url });
    const closed = once(socket, 'close').then(([code]) => code);
    const answer = await Promise.race([once(socket, 'message').then(([text]) => String(text)), closed]);
    return { answer, closed, socket };
  };
  const first = await open('first');
  const again = await open('first');
  expect([first.answer, again.answer]).toEqual(['welcome', 'welcome']);
  again.socket.send('no message');
  const second = await open('second');
  expect([second.answer, await again.closed]).toEqual(['welcome', 4001]);
  expect((await open('first')).answer).toBe(4001);

  await host.close();
  host = await startHost(options);
  expect((await open('first')).answer).toBe(4001);
  expect((await open('second')).answer).toBe('welcome');
  expect((await stat(join(dataDir, 'pages.json'))).size).toBeLessThan(100);
});
