import { deviceModule } from './deviceModule.ts';

export interface BluetoothCharacteristic {
  uuid: string;
  /** Can be written, with or without the device's response. */
  writable: boolean;
}

export interface BluetoothService {
  uuid: string;
  characteristics: BluetoothCharacteristic[];
}

export interface BluetoothConnection {
  /** Finds everything that the device offers. */
  services(): Promise<BluetoothService[]>;
  /** Resolves once the device has confirmed the bytes. */
  write(service: string, characteristic: string, bytes: Uint8Array): Promise<void>;
  cancel(): Promise<void>;
}

/** Bluetooth LE. */
export interface BluetoothCentral {
  /** Asks for scanning, connecting and the fine location at once; true when all are granted. */
  requestPermissions(): Promise<boolean>;
  /** Reports each device once, and its end where it ends by itself; the answer stops the scan. */
  scan(
    found: (device: { id: string; name?: string | null }) => void,
    failed: (error: unknown) => void,
    ended: () => void,
  ): () => void;
  connect(deviceId: string, timeoutMs: number): Promise<BluetoothConnection>;
}

export const bluetoothCentral = deviceModule<BluetoothCentral>('BluetoothCentral');
