// Runs the programs of the project's packages. Node's own modules only.
import { spawn, spawnSync } from 'node:child_process';

const windows = process.platform === 'win32';
// A program whose output is collected would leave the colours out.
const colours = process.stdout.isTTY ? { FORCE_COLOR: '1' } : {};

const start = (how, [command, ...args], env) =>
  how(command, args, {
    shell: windows,
    env: { ...process.env, PATH: `node_modules/.bin${windows ? ';' : ':'}${process.env.PATH}`, ...env },
    ...(how === spawnSync && { stdio: 'inherit' }),
  });

export function stop(message) {
  console.error(`\n${message}`);
  process.exit(1);
}

/** Runs a program and shows what it says; ends everything with the sentence when it fails. */
export function run(command, { env, failure = `${command} failed.` } = {}) {
  if (start(spawnSync, command.split(' '), env).status !== 0) stop(failure);
}

/** Runs programs side by side, and shows what they say one after the other. */
export async function runTogether(...commands) {
  const failed = [];
  const running = commands.map(
    (command) =>
      new Promise((resolve) => {
        let said = '';
        const program = start(spawn, command.split(' '), colours);
        for (const output of [program.stdout, program.stderr])
          output.setEncoding('utf8').on('data', (text) => (said += text));
        program.on('error', (error) => (said += error.message));
        program.on('close', (status) => {
          if (status !== 0) failed.push(command);
          resolve(said);
        });
      }),
  );
  for (const said of running) process.stdout.write(await said);
  if (failed.length) stop(`${failed.join(', ')} failed.`);
}
