// A telephone adapter on the shop's line: it passes each call on to the register, as a SIP request on one lasting
// connection.
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net';

/** Where the register listens by itself. */
const SIP_PORT = 5060;
const HERE = '127.0.0.1';
const KEEP_ALIVE_MS = 20_000;

const listening = (port: number): Promise<Server> =>
  new Promise((resolve, reject) => {
    const server = createServer().once('error', reject);
    server.listen(port, HERE, () => resolve(server));
  });

/** As a message over several lines, which a header's end closes. */
const message = (...lines: string[]): string => [...lines, '', ''].join('\r\n');

export async function connectAdapter() {
  // Each register of a test listens at a port of its own.
  const probe = await listening(0);
  const { port } = probe.address() as AddressInfo;
  await new Promise((resolve) => probe.close(resolve));

  let socket: Socket | undefined;
  let thief: Server | undefined;
  let calls = 0;
  /** It passes one call on after the other. */
  let lastCall: Promise<void> = Promise.resolve();
  let refused = () => {};
  /** The first line of each answer. */
  const answers: string[] = [];
  const via = () => `Via: SIP/2.0/TCP 192.168.1.50:5060;branch=z9hG4bK${calls}`;
  const about = (method: string, from: string, to = '<sip:kasse@192.168.1.84>') => [
    `${method} sip:kasse@192.168.1.84:5060;transport=tcp SIP/2.0`,
    via(),
    `From: ${from}`,
    `To: ${to}`,
    `Call-ID: anruf-${calls}@192.168.1.50`,
    `CSeq: ${calls} ${method}`,
  ];

  function line(): Socket {
    if (socket?.writable) return socket;
    const opened = connect(port, HERE);
    socket = opened;
    let from = '';
    const keepAlive = setInterval(() => opened.write('\r\n\r\n'), KEEP_ALIVE_MS);
    keepAlive.unref();
    opened.on('error', () => {}).on('close', () => clearInterval(keepAlive));
    opened.on('data', (bytes) => {
      from += bytes.toString();
      const parts = from.split('\r\n\r\n');
      from = parts.pop() ?? '';
      for (const answer of parts) {
        answers.push(answer.split('\r\n')[0] ?? '');
        // Whoever refuses a call hears that this was understood.
        if (!/^CSeq: \d+ INVITE$/m.test(answer)) continue;
        opened.write(message(...about('ACK', '<sip:line@192.168.1.50>')));
        refused();
      }
    });
    return opened;
  }

  function invite(phone: string, name: string): Promise<void> {
    calls += 1;
    const user = phone ? `<sip:${encodeURIComponent(phone)}@192.168.1.50>` : '<sip:anonymous@anonymous.invalid>';
    const speech = ['v=0', 'o=- 1 1 IN IP4 192.168.1.50', 's=call', 'm=audio 5004 RTP/AVP 8', ''].join('\r\n');
    const request = [...about('INVITE', `"${name}" ${user};tag=a${calls}`), 'Content-Type: application/sdp'];
    line().write(message(...request, `Content-Length: ${speech.length}`) + speech);
    return new Promise((resolve) => {
      refused = resolve;
    });
  }

  return {
    /** Somebody calls the shop; without a number, it is withheld. */
    ring: (phone: string, name = ''): Promise<void> => {
      lastCall = lastCall.then(() => invite(phone, name));
      return lastCall;
    },
    /** Asks whether the register is there. */
    ask: (): void => void line().write(message(...about('OPTIONS', '<sip:line@192.168.1.50>'), 'Content-Length: 0')),
    answers,
    isConnected: (): boolean => socket?.readyState === 'open',
    hangUp: (): void => void socket?.end(),
    /** Another program has the register's port. */
    takePort: async (): Promise<void> => {
      thief = await listening(port);
    },
    leavePort: (): void => void thief?.close(),
    port,
    devicePorts: { [`:${SIP_PORT}`]: String(port) },
    close: (): void => {
      socket?.destroy();
      thief?.close();
    },
  };
}
