import type { HostFunctions } from '../host/functions.ts';
import type { Life } from './life.ts';
import { createPrinter, type Printer } from './printer.ts';
import type { World } from './world.ts';

const WAIT_FOR_HOST_MS = 5000;

type Changes = Record<string, string | null>;

/** What the register keeps on its device: it outlives the register, as far as it had reached the disk. */
export interface Device {
  disk: Map<string, string>;
  /** How often a text with these words was put on the disk, as far as the register may rely on it. */
  timesHeld(words: string): number;
  /** The share of reads and writes that fail. */
  failures: number;
  /** The host has died and is not back yet: the register lives on without disk, devices and service. */
  hostIsAway: boolean;
  printer: Printer;
  functionsFor(life: Life): Partial<HostFunctions>;
}

export function createDevice(world: World): Device {
  const disk = new Map<string, string>();
  const secrets = new Map<string, string>();
  const kept: string[] = [];

  const put = (changes: Changes) => {
    for (const [key, value] of Object.entries(changes)) {
      if (value === null) disk.delete(key);
      else disk.set(key, value);
    }
  };
  const keep = (changes: Changes) => void kept.push(...Object.values(changes).filter((value) => value !== null));

  const device: Device = {
    disk,
    timesHeld: (words) => kept.filter((text) => text.includes(words)).length,
    failures: 0,
    hostIsAway: false,
    printer: createPrinter(),
    functionsFor: (life) => {
      // A call waits for the host, but not for long.
      const moment = (run: () => void) =>
        life.after(device.hostIsAway ? world.between(0, WAIT_FOR_HOST_MS) : world.between(0, 5), run);
      const lost = () => new Error('host connection lost');
      const fails = () => device.hostIsAway || world.chance(device.failures);
      const read = <Value>(value: () => Value) =>
        new Promise<Value>((resolve, reject) => moment(() => (fails() ? reject(lost()) : resolve(value()))));

      // Writes reach the disk in their order. When the register dies, those from some point on are forgotten.
      let unwritten: Changes[] = [];
      const putUpTo = (count: number) => {
        const written = unwritten.splice(0, count);
        written.forEach(put);
        return written;
      };
      life.onEnd(() => putUpTo(world.between(0, unwritten.length)).forEach(keep));
      const write = (changes: Changes) => {
        if (!device.hostIsAway) unwritten.push(changes);
        return new Promise<void>((resolve, reject) =>
          moment(() => {
            const failed = fails();
            world.note(`disk: ${Object.keys(changes)}${failed ? ' fails' : ''}`);
            if (!failed && !unwritten.includes(changes)) unwritten.push(changes);
            // A write that failed may have been carried out all the same.
            if (failed && world.chance(0.5)) unwritten = unwritten.filter((each) => each !== changes);
            putUpTo(unwritten.indexOf(changes) + 1);
            if (failed) return reject(lost());
            keep(changes);
            resolve();
          }),
        );
      };

      return {
        read: (key) => read(() => disk.get(key) ?? null),
        readAll: (prefix) => read(() => Object.fromEntries([...disk].filter(([key]) => key.startsWith(prefix)))),
        write,
        readCredential: (key) => read(() => secrets.get(key) ?? null),
        writeCredential: async (key, value) => {
          await read(() => {});
          if (value === null) secrets.delete(key);
          else secrets.set(key, value);
        },
        deviceRequest: (request) =>
          new Promise((resolve, reject) =>
            moment(() => (device.hostIsAway ? reject(lost()) : resolve(device.printer.answer(request)))),
          ),
      };
    },
  };
  return device;
}
