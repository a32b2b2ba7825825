/** This register's version, as the update check compares it and people read it. */
export const version = '3.30.0';
