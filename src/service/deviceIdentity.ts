import { now, random } from '../platform/clock.ts';
import { storage } from '../platform/storage.ts';

const ID_KEY = 'device_id';
const NAME_KEY = 'device_name';

let lookup: Promise<string> | undefined;

/** The register's id, made once and kept for the life of the installation. Never fails. */
export function getDeviceId(): Promise<string> {
  lookup ??= findOrMakeId();
  return lookup;
}

async function findOrMakeId(): Promise<string> {
  // One failed read must not give the register another identity.
  const stored = (await storage.getSurely(ID_KEY))?.trim();
  if (stored) return stored;
  const id = `pos-${now()}-${randomLetters(8)}`;
  await storage.set(ID_KEY, id).catch(() => {});
  return id;
}

function randomLetters(length: number): string {
  let letters = '';
  while (letters.length < length) letters += random().toString(36).slice(2);
  return letters.slice(0, length);
}

/** The name that the user gave this register, or "". */
export const getStoredDeviceName = async (): Promise<string> => (await storage.get(NAME_KEY).catch(() => null)) ?? '';

export async function setDeviceName(name: string): Promise<void> {
  const kept = name.trim().slice(0, 60);
  await (kept ? storage.set(NAME_KEY, kept) : storage.remove(NAME_KEY)).catch(() => {});
}
