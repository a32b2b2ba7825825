import type { Host } from './host.ts';
import type { Life } from './life.ts';
import type { Network } from './network.ts';
import type { World } from './world.ts';

type Listener = (payload?: unknown) => void;

/** By address: the package that opens channels is one for all registers. */
const lines = new Map<string, () => unknown>();

/** Stands in for the package that connects a register to the events of its service. */
export const eventPackage = { io: (address: string) => lines.get(new URL(address).origin)?.() };

/** The shop's events at one workplace. What is told while its line is cut, nobody hears. */
export interface EventLine {
  /** Lets the register open a channel in one of its lives. */
  connectFor(life: Life): void;
  /** `sent`: what the shop says of it, as JSON. */
  tell(event: string, sent: string): void;
  /** The line was cut or mended, or the host died or came back. */
  check(): void;
}

export function createEventLine(world: World, network: Network, host: Host): EventLine {
  const isCut = () => network.cut || host.isAway;
  let channel:
    | { connected: boolean; hear: (event: string, payload?: unknown) => void; connect: () => void }
    | undefined;

  function open(life: Life) {
    const listeners = new Map<string, Listener[]>();
    const hear = (event: string, payload?: unknown) => {
      for (const listener of listeners.get(event) ?? []) listener(payload);
    };
    const socket = {
      connected: false,
      active: true,
      id: network.address,
      on: (event: string, listener: Listener) => void listeners.set(event, [...(listeners.get(event) ?? []), listener]),
      onAny: () => {}, // what the shop tells is in order
      connect: () =>
        void life.after(world.between(50, 5000), () => {
          if (channel?.hear !== hear || socket.connected || isCut()) return;
          socket.connected = true;
          hear('connect');
        }),
      close: () => {
        if (channel?.hear === hear) channel = undefined;
        socket.connected = false;
      },
      hear,
    };
    channel = socket;
    socket.connect();
    life.onEnd(socket.close);
    return socket;
  }

  return {
    connectFor: (life) => void lines.set(network.address, () => open(life)),
    tell: (event, sent) => {
      const told = channel;
      if (!told?.connected) return;
      world.after(world.between(5, 100), () => {
        if (told !== channel || !told.connected) return;
        world.note(`${network.address} hears ${event}`);
        told.hear(event, JSON.parse(sent) ?? undefined);
      });
    },
    check: () => {
      if (!channel) return;
      if (!isCut()) channel.connect();
      else if (channel.connected) {
        channel.connected = false;
        channel.hear('disconnect', 'transport close');
      }
    },
  };
}
