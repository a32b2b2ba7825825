import type { MakersModule } from '../makersModules.ts';
import type { Shop } from '../shop.ts';
import type { VoiceModem } from './voiceModem.ts';

const WAIT_MS = 15_000;

/** The shop's modem, as a device's shell would give it to the page: `next` waits for what the modem says. */
export function modemModule(shop: Shop, modem: VoiceModem): MakersModule {
  let said = '';
  let wake = () => {};
  modem.onText = (text) => {
    said += text;
    wake();
  };
  return {
    send: (text: string) => modem.receive(text),
    next: async () => {
      const isSaid = new Promise<void>((resolve) => {
        wake = resolve;
      });
      if (!said) await Promise.race([isSaid, shop.sleep(WAIT_MS)]);
      const lines = said.split(/[\r\n]+/);
      said = lines.pop() ?? '';
      return lines.filter(Boolean);
    },
  };
}

/** It tells of lines by itself, so this part lives in the page. */
export const usbModemScript = `{
  const { send, next } = globalThis.VoiceModem;
  const listeners = { UsbModemLine: new Set(), UsbModemState: new Set() };
  let isOpen = false;
  const listen = async () => {
    while (isOpen)
      for (const line of await next().catch(() => [])) for (const listener of listeners.UsbModemLine) listener({ line });
  };
  globalThis.UsbModemModule = {
    open: async () => {
      if (!isOpen) {
        isOpen = true;
        void listen();
      }
      return { state: 'open' };
    },
    write: (command) => send(command + '\\r'),
    close: () => {
      isOpen = false;
    },
    addListener: (name, listener) => {
      listeners[name].add(listener);
      return () => listeners[name].delete(listener);
    },
  };
}`;
