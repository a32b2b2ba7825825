// New seeds for the trials of `trial/`: `npm run trial` plays 1000 for each, `npm run trial 5000` as many as told, and
// `npm run trial seed 123` a single one, with its diary.
import { run } from './prepare.mjs';

const [what = '1000', seed] = process.argv.slice(2);
run('npx', ['vitest', 'run', '--silent=false', 'trial'], what === 'seed' ? { SEED: seed } : { SEEDS: what });
