/** Explains the selling screen to whoever sees it for the first time. There is no such hint yet. */
export const FirstRunHint = () => null;
