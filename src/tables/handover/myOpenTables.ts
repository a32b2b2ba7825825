export interface MyOpenTables {
  count: number;
}

/** The open tables of whoever is signed in; null when nobody can say. They cannot be handed over yet. */
export const fetchMyOpenTablesQuiet = async (_timeoutMs = 4000): Promise<MyOpenTables | null> => null;
