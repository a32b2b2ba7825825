import { deviceModule } from './deviceModule.ts';

export interface Ringtone {
  title: string;
  /** Its address, under which it is found again after a restart. */
  uri: string;
}

export interface SoundModule {
  /** Plays the alarm once, instead of what still sounds; `volume` from 0 to 1. */
  playAlert(volume: number): void;
  /** The same with a sound of the device, by its address. */
  playRingtone(address: string, volume: number): void;
  stopSound(): void;
  /** Anything but yes or no: the device cannot tell. */
  hasMicrophone?(): unknown;
  getDeviceRingtones?(): Promise<Ringtone[] | null | undefined>;
}

export const soundModule = deviceModule<SoundModule>('SoundModule');
