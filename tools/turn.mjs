// Journeys of several working trees starve each other's browsers, so they take turns.
import { once } from 'node:events';
import { createServer } from 'node:net';

/** Whoever runs journeys holds this port of the machine. It is free again when the process ends, however it ends. */
const PORT = 41987;

export async function takeTurn() {
  for (let tries = 0; ; tries += 1) {
    const turn = createServer();
    turn.listen(PORT, '127.0.0.1');
    try {
      await once(turn, 'listening');
      turn.unref();
      return;
    } catch (error) {
      if (error.code !== 'EADDRINUSE') throw error;
    }
    if (tries === 0) console.log('Waiting for the journeys of another working tree ...');
    await new Promise((resolve) => setTimeout(resolve, 250));
  }
}
