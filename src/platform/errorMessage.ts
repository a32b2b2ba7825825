/** What a caught error says. Anything can be thrown, so it may be no error at all. */
export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error ?? ''));
