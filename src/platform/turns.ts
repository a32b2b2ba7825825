export interface Turns {
  /** Does the work once all earlier work under any of these names has ended, whether or not it succeeded. */
  take: <Result>(names: readonly string[], work: () => Promise<Result>) => Promise<Result>;
  /** Completes when the work under the name that is under way or waiting now has ended. */
  ended: (name: string) => Promise<void>;
}

/**
 * Work that must not meet, one after the other. It stands in line under all of its names at once: so no two of them can
 * wait for each other, whichever they name first.
 */
export function createTurns(): Turns {
  /** The end of the last work under each name. */
  const ends = new Map<string, Promise<void>>();
  const ended = async (name: string): Promise<void> => ends.get(name);

  function take<Result>(names: readonly string[], work: () => Promise<Result>): Promise<Result> {
    const turn = Promise.all(names.map(ended)).then(work);
    const end = turn.then(
      () => {},
      () => {},
    );
    for (const name of names) ends.set(name, end);
    void end.then(() => {
      for (const name of names) if (ends.get(name) === end) ends.delete(name);
    });
    return turn;
  }
  return { take, ended };
}
