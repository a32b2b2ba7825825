// Kills the storage 200 times while it writes, `npm run kills 1000` as often as told.
import './prepare.mjs';
import { run } from './run.mjs';

run('vitest run --silent=false host/kills', { env: { KILLS: process.argv[2] ?? '200' } });
