const last = new Map<string, Promise<unknown>>();

/**
 * Changes of one subject go out one after the other, each on what the one before has left. Reads take their turn too:
 * whoever left the settings while a change was on its way, and comes back, would see how things stood before it.
 */
export function inTurn<Result>(subject: string, work: () => Promise<Result>): Promise<Result> {
  const turn = (last.get(subject) ?? Promise.resolve()).then(work);
  last.set(
    subject,
    turn.catch(() => {}),
  );
  return turn;
}
