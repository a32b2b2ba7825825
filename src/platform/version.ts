import project from '../../package.json';

/** This register's version, as the update check compares it and people read it. */
export const version: string = project.version;
