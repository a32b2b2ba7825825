// Measures what bench/ exports: { name, prepare?, run, runs?, peer?: { name, run }, finish? }. All may be asynchronous.
import { readdirSync } from 'node:fs';
import { preparePackages } from './prepare.mjs';

const FRAME_MS = 1000 / 60;

preparePackages();
const { createServer } = await import('vite');

/** The median of many runs, after as many to warm up. */
async function measure(run, runs) {
  const times = [];
  for (let count = 0; count < 2 * runs; count += 1) {
    const start = performance.now();
    const work = run();
    if (work instanceof Promise) await work;
    times.push(performance.now() - start);
  }
  const ms = times.slice(runs).sort((one, other) => one - other)[Math.floor(runs / 2)];
  const share = ms < FRAME_MS ? ` (${((100 * ms) / FRAME_MS).toFixed(1)} % of a frame)` : '';
  return `${ms.toFixed(2)} ms${share}`;
}

const server = await createServer({
  appType: 'custom',
  logLevel: 'error',
  server: { middlewareMode: true, ws: false },
});
const finishes = [];
for (const file of readdirSync('bench').sort()) {
  for (const measured of Object.values(await server.ssrLoadModule(`/bench/${file}`))) {
    const { name, prepare, run, runs = 300, peer, finish } = measured;
    await prepare?.();
    console.log(`${name}: ${await measure(run, runs)}`);
    if (peer) console.log(`  ${peer.name}: ${await measure(peer.run, runs)}`);
    if (finish) finishes.push(finish);
  }
}
for (const finish of finishes) await finish();
await server.close();
