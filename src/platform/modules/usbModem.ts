import { sleep } from '../clock.ts';
import { messageOf } from '../errorMessage.ts';
import { deviceModule } from './deviceModule.ts';

export interface UsbModemEvents {
  /** A line of text from the modem. */
  UsbModemLine: { line?: unknown };
  UsbModemState: {
    state?: 'open' | 'open_failed' | 'permission_denied' | 'detached' | 'attached';
    detail?: string | null;
  };
}

export interface UsbModemModule {
  /**
   * "open"; "permission_requested" when the user is asked, whose answer comes as an event; "not_found" without a modem;
   * any other state is a failure.
   */
  open(): Promise<{ state: string; detail?: string | null }>;
  /** Sends a command, given without its line end. */
  write(command: string): Promise<unknown>;
  close(): unknown;
  /** The answer ends it. */
  addListener<Name extends keyof UsbModemEvents>(
    name: Name,
    listener: (event: UsbModemEvents[Name]) => void,
  ): () => void;
}

/** As much of the browser engine's serial ports as a modem needs. */
interface SerialPort {
  readonly readable: ReadableStream<Uint8Array> | null;
  readonly writable: WritableStream<Uint8Array> | null;
  open(options: { baudRate: number }): Promise<void>;
  close(): Promise<void>;
}

export interface Serial extends EventTarget {
  getPorts(): Promise<SerialPort[]>;
  requestPort(): Promise<SerialPort>;
}

const BAUD_RATE = 115_200;

interface Connection {
  port: SerialPort;
  reader?: ReadableStreamDefaultReader<Uint8Array>;
  /** Kept, since the modem may answer before the write is known to have ended. */
  writer?: WritableStreamDefaultWriter<Uint8Array> | undefined;
  /** Resolves once nothing reads from the port any more. */
  reading?: Promise<void>;
}

/** The browser engine's serial ports. It knows only those that the user once allowed. */
export function browserUsbModem(serial: Serial): UsbModemModule {
  const listeners = { UsbModemLine: new Set(), UsbModemState: new Set() } as {
    [Name in keyof UsbModemEvents]: Set<(event: UsbModemEvents[Name]) => void>;
  };
  const tell = (event: UsbModemEvents['UsbModemState']) => {
    for (const listener of listeners.UsbModemState) listener(event);
  };
  let current: Connection | undefined;
  /** How often it was closed: what opens late is closed at once. */
  let closings = 0;

  /** Hands over each line until the modem is gone or somebody closes it. */
  async function read(connection: Connection): Promise<void> {
    const decoder = new TextDecoder();
    let text = '';
    let isOver = false;
    while (!isOver && connection.port.readable) {
      const reader = connection.port.readable.getReader();
      connection.reader = reader;
      try {
        for (let part = await reader.read(); !part.done; part = await reader.read()) {
          const lines = (text + decoder.decode(part.value, { stream: true })).split(/[\r\n]/);
          text = lines.pop() ?? '';
          for (const line of lines.filter(Boolean)) for (const listener of listeners.UsbModemLine) listener({ line });
        }
        isOver = true;
      } catch {
        // A garbled byte ends one stream, and the port has the next. A modem that is gone has none.
      }
      reader.releaseLock();
    }
  }

  async function openPort(port: SerialPort): Promise<UsbModemEvents['UsbModemState'] & { state: string }> {
    const before = closings;
    try {
      await port.open({ baudRate: BAUD_RATE });
    } catch (error) {
      return { state: 'open_failed', detail: messageOf(error) };
    }
    const connection: Connection = { port };
    current = connection;
    connection.reading = read(connection).then(() => lose(port));
    if (closings !== before) await close();
    return { state: 'open' };
  }

  /** The same modem is another port once it is plugged in again. */
  function lose(port: unknown): void {
    if (!current || current.port !== port) return;
    current = undefined;
    tell({ state: 'detached' });
  }

  async function close(): Promise<void> {
    closings += 1;
    const connection = current;
    current = undefined;
    await connection?.reader?.cancel().catch(() => {});
    await connection?.reading;
    connection?.writer?.releaseLock();
    await connection?.port.close().catch(() => {});
  }

  serial.addEventListener('disconnect', ({ target }) => lose(target));
  serial.addEventListener('connect', () => tell({ state: 'attached' }));

  async function choose(): Promise<void> {
    const chosen = await serial.requestPort().catch(() => undefined);
    await sleep(0); // whoever has asked first hears that the user is asked
    tell(chosen ? await openPort(chosen) : { state: 'permission_denied' });
  }

  return {
    open: async () => {
      if (current) return { state: 'open' };
      const [port] = await serial.getPorts();
      if (port) return openPort(port);
      // The chooser opens only right after a tap.
      if (!navigator.userActivation.isActive) return { state: 'not_found' };
      void choose();
      return { state: 'permission_requested' };
    },
    write: async (command) => {
      const connection = current;
      if (!connection?.port.writable) throw new Error('no modem is open');
      connection.writer ??= connection.port.writable.getWriter();
      try {
        await connection.writer.write(new TextEncoder().encode(`${command}\r`));
      } catch (error) {
        // The port has another stream for the next command.
        connection.writer?.releaseLock();
        connection.writer = undefined;
        throw error;
      }
    },
    close,
    addListener: (name, listener) => {
      listeners[name].add(listener);
      return () => void listeners[name].delete(listener);
    },
  };
}

const registered = deviceModule<UsbModemModule>('UsbModemModule');
let browserModule: UsbModemModule | undefined;

/** A voice modem at the register: the shell's module, else the browser engine's serial ports where it has them. */
export const usbModem = {
  get(): UsbModemModule | undefined {
    const { serial } = (globalThis.navigator ?? {}) as { serial?: Serial };
    if (serial) browserModule ??= browserUsbModem(serial);
    return registered.get() ?? browserModule;
  },
  register: registered.register,
};
