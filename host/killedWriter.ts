import { writeSync } from 'node:fs';
import { openStorage } from './storage.ts';

// Writes until it is killed, several writes at once, and tells of each one that was acknowledged.
const storage = openStorage(process.argv[2] ?? '');

async function write(lane: number): Promise<void> {
  for (let count = Number(await storage.read(`lane${lane}`)) + 1; ; count++) {
    await storage.write({ [`lane${lane}`]: String(count), [`twin${lane}`]: String(count) });
    writeSync(1, `${lane} ${count}\n`);
  }
}

for (let lane = 0; lane < 5; lane++) void write(lane);
