// Measures every figure that bench/ exports, or those of the files named behind it, such as "settings", and prints each
// beside its peer or limit. No figure is a failure.
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { prepareBrowser, prepareBuild, preparePackages } from './prepare.mjs';

preparePackages();
await prepareBuild();
const env = { ...process.env, BROWSER: JSON.stringify(await prepareBrowser()) };
const wanted = process.argv.slice(2);
const files = readdirSync('bench').filter((file) => !wanted.length || wanted.includes(file.replace('.ts', '')));
// A program for each file: what one leaves in the register, the next one does not find.
for (const file of files.sort()) spawnSync(process.execPath, ['tools/benchFile.mjs', file], { env, stdio: 'inherit' });
