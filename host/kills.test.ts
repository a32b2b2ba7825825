/*
 * Starts a writer process, ends it with SIGKILL at a random moment and opens its folder to see
 * what survived. Folders are worked on side by side, the rounds within one folder in turn, so each
 * writer continues on what the last one left. What the writers printed is the measure: a printed
 * count must be stored, or a later one.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { build } from 'vite';
import { expect, test } from 'vitest';
import { openStorage } from './storage.ts';

// `npm run kills` has 200.
const KILLS = Number(process.env.KILLS ?? 12);
/**
 * With 12 kills, each folder gets 3 rounds.
 */
const FOLDERS = 4;

test(`${KILLS} kills at random moments lose no acknowledged write and halve no step`, {
  timeout: 10_000 + KILLS * 1000,
}, async () => {
  const built = resolve('node_modules/.cache/killed-writer');
  await build({ configFile: false, logLevel: 'error', build: { ssr: 'host/killedWriter.ts', outDir: built } });

  const killAgainAndAgain = async () => {
    const folder = await mkdtemp(join(tmpdir(), 'register-'));
    const acknowledged: Record<string, number> = {};
    for (let kill = 0; kill < KILLS / FOLDERS; kill++) {
      const writer = spawn(process.execPath, [join(built, 'killedWriter.js'), folder]);
      let said = '';
      writer.stdout.on('data', (text) => {
        said += text;
      });
      await once(writer.stdout, 'data');
      await sleep(Math.random() * 30);
      writer.kill('SIGKILL');
      await once(writer, 'close');
      // A line that the kill cut short has no newline and does not count. Later matches replace
      // earlier ones: "0 7" and then "0 8" leave 8 for lane 0.
      for (const [, lane = '', count] of said.matchAll(/(\d+) (\d+)\n/g)) acknowledged[lane] = Number(count);

      const storage = openStorage(folder);
      for (const [lane, count] of Object.entries(acknowledged)) {
        const stored = await storage.read(`lane${lane}`);
        // A writer may be killed after storing and before printing, so the stored count may be
        // ahead.
        expect(Number(stored)).toBeGreaterThanOrEqual(count);
        // Both keys went into one write, so different values would mean that half of it was
        // stored.
        expect(await storage.read(`twin${lane}`)).toBe(stored);
      }
      await storage.close();
    }
    await rm(folder, { recursive: true });
    return Object.values(acknowledged).reduce((sum, count) => sum + count, 0);
  };
  const writes = await Promise.all(Array.from({ length: FOLDERS }, killAgainAndAgain));
  expect(Math.min(...writes)).toBeGreaterThan(0);
  console.log(`${writes.reduce((sum, count) => sum + count, 0)} acknowledged writes were all there.`);
});
