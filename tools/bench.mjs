// Measures what bench/ exports: { name, prepare?, run, peer?: { name, run } }.
import { readdirSync } from 'node:fs';
import { preparePackages } from './prepare.mjs';

const FRAME_MS = 1000 / 60;
const RUNS = 300;

preparePackages();
const { createServer } = await import('vite');

/** The median of many runs, after as many to warm up. */
function measure(run) {
  const times = Array.from({ length: 2 * RUNS }, () => {
    const start = performance.now();
    run();
    return performance.now() - start;
  });
  const ms = times.slice(RUNS).sort((one, other) => one - other)[RUNS / 2];
  return `${ms.toFixed(2)} ms (${((100 * ms) / FRAME_MS).toFixed(1)} % of a frame)`;
}

const server = await createServer({
  appType: 'custom',
  logLevel: 'error',
  server: { middlewareMode: true, ws: false },
});
for (const file of readdirSync('bench').sort()) {
  for (const { name, prepare, run, peer } of Object.values(await server.ssrLoadModule(`/bench/${file}`))) {
    prepare?.();
    console.log(`${name}: ${measure(run)}`);
    if (peer) console.log(`  ${peer.name}: ${measure(peer.run)}`);
  }
}
await server.close();
