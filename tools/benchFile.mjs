// Measures the figures of one file in bench/, on a register of its own.
import { createServer } from 'vite';

/** Longer than anything here takes. */
const LIMIT_MS = 60_000;

/** Fails when the work comes to no end. */
async function limited(work) {
  let timer;
  const limit = new Promise((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(`no end within ${LIMIT_MS / 1000} s`)), LIMIT_MS);
  });
  try {
    return await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}

/** The median of many runs in milliseconds, after as many to warm up. */
async function measure(run, runs) {
  const times = [];
  for (let count = 0; count < 2 * runs; count += 1) {
    const start = performance.now();
    let answer = run();
    if (answer instanceof Promise) answer = await limited(answer);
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
console.log = console.warn = console.error = () => {};
const finishes = [];
for (const figure of Object.values(await server.ssrLoadModule(`/bench/${process.argv[2]}`))) {
  const { name, prepare, run, runs = 300, peer, limit, finish } = figure;
  if (!run) continue;
  if (finish) finishes.push(finish);
  try {
    await limited(prepare?.());
    const ms = await measure(run, runs);
    const beside = peer ? await measure(peer.run, runs) : limit.milliseconds;
    print(`${name}: ${ms.toFixed(2)} ms`);
    print(`  ${(ms / beside).toFixed(2)} × ${(peer ?? limit).name} (${beside.toFixed(2)} ms)`);
  } catch (error) {
    print(`${name}: not measured. ${error.message}`);
  }
}
for (const finish of finishes) {
  try {
    await limited(finish());
  } catch {
    // It ends with this program.
  }
}
process.exit();
