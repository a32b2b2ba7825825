// Measures every figure that bench/ exports, or those of the files named behind it, such as "settings", and prints each
// beside its peer or limit. No figure is a failure.
import { readdirSync } from 'node:fs';
import { prepareBrowser, prepareBuild, preparePackages } from './prepare.mjs';

preparePackages();
await prepareBuild();
process.env.BROWSER = JSON.stringify(await prepareBrowser());
const { createServer } = await import('vite');

/** The median of many runs in milliseconds, after as many to warm up. */
async function measure(run, runs) {
  const times = [];
  for (let count = 0; count < 2 * runs; count += 1) {
    const start = performance.now();
    let answer = run();
    if (answer instanceof Promise) answer = await answer;
    times.push(typeof answer === 'number' ? answer : performance.now() - start);
  }
  return times.slice(runs).sort((one, other) => one - other)[Math.floor(runs / 2)];
}

const server = await createServer({
  appType: 'custom',
  logLevel: 'error',
  server: { middlewareMode: true, ws: false },
});
// What the register logs would bury the figures.
const print = console.log;
console.log = console.warn = () => {};
const finishes = [];
const wanted = process.argv.slice(2);
const files = readdirSync('bench').filter((file) => !wanted.length || wanted.includes(file.replace('.ts', '')));
for (const file of files.sort()) {
  for (const figure of Object.values(await server.ssrLoadModule(`/bench/${file}`))) {
    const { name, prepare, run, runs = 300, peer, limit, finish } = figure;
    if (!run) continue;
    await prepare?.();
    const ms = await measure(run, runs);
    const beside = peer ? await measure(peer.run, runs) : limit.milliseconds;
    print(`${name}: ${ms.toFixed(2)} ms`);
    print(`  ${(ms / beside).toFixed(2)} × ${(peer ?? limit).name} (${beside.toFixed(2)} ms)`);
    if (finish) finishes.push(finish);
  }
}
for (const finish of finishes) await finish();
await server.close();
