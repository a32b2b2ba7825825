import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Tells which host holds a data folder: its address, and what it answers at `/running`. */
export const runningFile = (dataDir: string): string => join(dataDir, 'running.json');

/** Address of the register that runs on this data folder now. A file that a killed one left behind names nobody. */
export async function findRunning(dataDir: string): Promise<string | undefined> {
  try {
    const { url, start } = JSON.parse(await readFile(runningFile(dataDir), 'utf8'));
    const answer = await fetch(`${url}/running`, { signal: AbortSignal.timeout(1000) });
    return (await answer.text()) === start ? url : undefined;
  } catch {
    return undefined;
  }
}
