// Measures what the files of bench/ export, { name, prepare?, run, peer?: { name, run } }, then the screens of
// bench/screens/ in a real browser. `npm run bench screens` measures the screens alone.
import { readdirSync } from 'node:fs';
import { prepareBrowser, prepareBuild, preparePackages, run } from './prepare.mjs';

const FRAME_MS = 1000 / 60;
const RUNS = 300;

/** The median of many runs, after as many to warm up. */
function measure(work) {
  const times = Array.from({ length: 2 * RUNS }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  const ms = times.slice(RUNS).sort((one, other) => one - other)[RUNS / 2];
  return `${ms.toFixed(2)} ms (${((100 * ms) / FRAME_MS).toFixed(1)} % of a frame)`;
}

async function measureCode() {
  const { createServer } = await import('vite');
  const server = await createServer({
    appType: 'custom',
    logLevel: 'error',
    server: { middlewareMode: true, ws: false },
  });
  for (const file of readdirSync('bench')
    .filter((name) => name.endsWith('.ts'))
    .sort()) {
    for (const { name, prepare, run: work, peer } of Object.values(await server.ssrLoadModule(`/bench/${file}`))) {
      prepare?.();
      console.log(`${name}: ${measure(work)}`);
      if (peer) console.log(`  ${peer.name}: ${measure(peer.run)}`);
    }
  }
  await server.close();
}

preparePackages();
if (process.argv[2] !== 'screens') await measureCode();
prepareBuild();
run('npx', ['playwright', 'test', '--config=bench/screens'], { BROWSER: JSON.stringify(await prepareBrowser()) });
