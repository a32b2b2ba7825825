/** What of a data folder could not be read any more, and was put elsewhere in it. */
export type Unreadable = 'storage' | 'credentials' | 'demonstration';

/** Keys of the storage that begin so tell staff of it: the rest is the path, the value an `Unreadable`. */
export const SET_ASIDE = 'set_aside:';
