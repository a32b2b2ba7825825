import type { World } from './world.ts';

/** One life of the register, from its start until somebody pulls the plug. */
export interface Life {
  /** Something that the register waits for. Once dead, it never learns of it. */
  after(ms: number, run: () => void): () => void;
  end(): void;
  onEnd(run: () => void): void;
  readonly ended: Promise<void>;
}

export function createLife(world: World): Life {
  let alive = true;
  const atEnd: (() => void)[] = [];
  const ended = new Promise<void>((resolve) => void atEnd.push(resolve));
  return {
    after: (ms, run) => world.after(ms, () => alive && run()),
    end: () => {
      alive = false;
      for (const run of atEnd) run();
    },
    onEnd: (run) => void atEnd.push(run),
    ended,
  };
}
