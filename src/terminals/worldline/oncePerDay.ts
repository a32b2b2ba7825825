import { now } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';

/** Runs work unless it was done today, and notes the day once it answers that all is done. Days are those of UTC. */
export async function oncePerDay(key: string, work: (day: string) => Promise<boolean>): Promise<void> {
  const day = new Date(now()).toISOString().slice(0, 10);
  if ((await storage.get(key)) === day) return;
  if (await work(day)) await storage.set(key, day);
}
