// How the Nexi terminal reaches the register and is reached by it: frames over TCP, in both directions.
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import type { Line, NexiTerminal } from './nexiTerminal.ts';

/** Its address never changes, since registers remember where their terminal is. */
export const NEXI_ADDRESS = '127.0.0.21';
const PORT = 4100;
/** Where it is really found: not every system opens other addresses of its own. */
const HERE = '127.0.0.1';

function frame(message: string): Buffer {
  const text = Buffer.from(message);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(text.length);
  return Buffer.concat([length, text]);
}

function readFrames(socket: Socket, take: (message: string) => void): void {
  let held = Buffer.alloc(0);
  socket.on('data', (bytes) => {
    held = Buffer.concat([held, bytes]);
    while (held.length >= 4 && held.length >= 4 + held.readUInt32BE()) {
      const end = 4 + held.readUInt32BE();
      take(held.toString('utf8', 4, end));
      held = held.subarray(end);
    }
  });
}

const lineOn = (socket: Socket): Line => ({
  send: (message) => void (socket.writable && socket.write(frame(message))),
  cut: () => void socket.destroy(),
});

/**
 * Puts a terminal on the network. Where its register listens at `registerPort`, receipts and texts go there; else they come
 * on the connection of the request.
 */
export async function connectNexi(terminal: NexiTerminal, registerPort?: number) {
  const sockets = new Set<Socket>();
  const keep = (socket: Socket) => {
    sockets.add(socket);
    socket.on('error', () => {}).on('close', () => sockets.delete(socket));
    return socket;
  };

  let back: Socket | undefined;
  /** What waits for its own connection to the register. */
  const waiting: [message: string, line: Line][] = [];
  terminal.deliver = (message, line) => {
    if (!registerPort) return line.send(message);
    waiting.push([message, line]);
    if (!back || back.destroyed) {
      back = keep(connect({ port: registerPort, host: HERE, localAddress: NEXI_ADDRESS }));
      back.resume();
      // Where nobody listens, what it hands over comes with the request's connection.
      back.once('close', () => {
        for (const [unsent, requestLine] of waiting.splice(0)) requestLine.send(unsent);
      });
      back.once('connect', flush);
    } else if (!back.connecting) flush();
  };
  const flush = () => {
    for (const [message] of waiting.splice(0)) back?.write(frame(message));
  };

  const server = createServer((socket) => {
    readFrames(keep(socket), (message) => void terminal.receive(message, lineOn(socket)));
  });
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, HERE, resolve));
  return {
    devicePorts: { [`${NEXI_ADDRESS}:${PORT}`]: `${HERE}:${(server.address() as AddressInfo).port}` },
    close: () => {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}
