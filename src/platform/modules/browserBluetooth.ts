/*
 * Offers printers through Web Bluetooth in the shape of `BluetoothCentral`. `requestPermissions`
 * lets the user choose a device, `scan` lists the allowed ones, and `connect` looks an id up in
 * that same list and opens its GATT server within a time limit. On the connection, `services` has
 * to run before `write`, which finds its characteristic only among those that `services` has
 * noted.
 */
import { after } from '../clock.ts';
import type { BluetoothCentral, BluetoothConnection } from './bluetoothCentral.ts';

/** Where receipt printers take their bytes. The browser reaches only services that were named beforehand. */
const PRINTER_SERVICES = [
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
  0xff00,
  0xfff0,
  0x18f0,
];

/**
 * Only the first outcome counts. `stop` may make `work` fail too, but that arrives after the
 * `reject` below it, so the caller reads the timeout's message. The timer ends with `work`,
 * whichever way that goes.
 */
function timeLimited<Result>(work: Promise<Result>, ms: number, stop: () => void): Promise<Result> {
  return new Promise((resolve, reject) => {
    const stopTimer = after(ms, () => {
      stop();
      reject(new Error('Bluetooth device does not answer'));
    });
    work.then(resolve, reject).finally(stopTimer);
  });
}

/** After a restart the system has to hear from an allowed device before it can connect. */
async function heard(device: BluetoothDevice, signal: AbortSignal): Promise<void> {
  // Listens before the watch begins, so that an advertisement that comes at once is not missed. An
  // abort of the signal removes the listener.
  const advertised = new Promise((resolve) =>
    device.addEventListener('advertisementreceived', resolve, { once: true, signal }),
  );
  await device.watchAdvertisements({ signal });
  await advertised;
}

async function openServer(device: BluetoothDevice, signal: AbortSignal): Promise<BluetoothRemoteGATTServer> {
  if (!device.gatt) throw new Error('Bluetooth device takes no connection');
  try {
    return await device.gatt.connect();
  } catch (error) {
    // After the time limit there must be no second attempt, since nobody waits for the connection
    // any more. A browser that cannot watch for advertisements passes on the first error.
    if (signal.aborted || !('watchAdvertisements' in device)) throw error;
    await heard(device, signal);
    return device.gatt.connect();
  }
}

function connectionTo(server: BluetoothRemoteGATTServer): BluetoothConnection {
  const inputs = new Map<string, BluetoothRemoteGATTCharacteristic>();
  return {
    services: async () => {
      const services = await server.getPrimaryServices();
      return Promise.all(
        services.map(async (service) => {
          const characteristics = await service.getCharacteristics();
          // The key holds both UUIDs as the browser spells them, so `write` needs them exactly as
          // `services` answered: 0x18f0 appears as "000018f0-0000-1000-8000-00805f9b34fb", and
          // "18f0" would find nothing.
          for (const each of characteristics) inputs.set(`${service.uuid} ${each.uuid}`, each);
          return {
            uuid: service.uuid,
            characteristics: characteristics.map(({ uuid, properties: { write, writeWithoutResponse } }) => ({
              uuid,
              writable: write || writeWithoutResponse,
            })),
          };
        }),
      );
    },
    write: async (service, characteristic, bytes) => {
      const input = inputs.get(`${service} ${characteristic}`);
      if (!input) throw new Error('unknown Bluetooth characteristic');
      const copy = new Uint8Array(bytes);
      // With a response the promise waits for the device's confirmation; the other way is taken
      // only where the characteristic has no such write.
      await (input.properties.write ? input.writeValueWithResponse(copy) : input.writeValueWithoutResponse(copy));
    },
    cancel: async () => server.disconnect(),
  };
}

/**
 * The browser engine's Bluetooth. It cannot look around: the user allows a device, and only such devices are listed. After
 * a restart some browsers have forgotten them.
 */
export function browserBluetooth(bluetooth: Bluetooth): BluetoothCentral {
  const allowedNow = new Map<string, BluetoothDevice>();
  const allowed = async () => {
    const earlier = 'getDevices' in bluetooth ? await bluetooth.getDevices() : [];
    // One entry for each id, where the later wins: earlier A and B with A chosen anew give the new
    // A and B.
    return [...new Map([...earlier.map((device) => [device.id, device] as const), ...allowedNow]).values()];
  };
  return {
    requestPermissions: async () => {
      try {
        const chosen = { acceptAllDevices: true, optionalServices: PRINTER_SERVICES };
        const device = await bluetooth.requestDevice(chosen);
        allowedNow.set(device.id, device);
      } catch (error) {
        // None was chosen: those allowed earlier are still there.
        console.warn('[Drucker] Kein Bluetooth-Gerät gewählt:', error);
      }
      return true;
    },
    scan: (found, failed, ended) => {
      allowed()
        .then((devices) => {
          for (const { id, name } of devices) found({ id, name });
          ended();
        })
        .catch(failed);
      // There is no running scan to stop: the list is read once, and `ended` follows its last
      // device.
      return () => {};
    },
    connect: async (deviceId, timeoutMs) => {
      const device = (await allowed()).find(({ id }) => id === deviceId);
      if (!device) throw new Error('Bluetooth printer is not allowed any more');
      const giveUp = new AbortController();
      // The abort ends the wait for an advertisement, the disconnect an attempt to connect that is
      // still under way.
      const server = await timeLimited(openServer(device, giveUp.signal), timeoutMs, () => {
        giveUp.abort();
        device.gatt?.disconnect();
      });
      return connectionTo(server);
    },
  };
}
