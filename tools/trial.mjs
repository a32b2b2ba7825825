// New seeds for the trials of `trial/`: `npm run trial` plays 1000 for each, `npm run trial 5000` as many as told, and
// `npm run trial seed 123` a single one, with its diary.
import './prepare.mjs';
import { run } from './run.mjs';

const [what = '1000', seed] = process.argv.slice(2);
run('vitest run --silent=false trial', { env: what === 'seed' ? { SEED: seed } : { SEEDS: what } });
