/** The blanks that French sets beside these marks; not those of a time, nor behind a bracket. */
const beforeMarks = /(?<![)\]]) (?=[;!?»%])|(?<![)\]\d]) (?=:)|(?<=«) /g;

/** Keeps each mark on the line of its word. */
export const keepMarks = (text: string): string => text.replace(beforeMarks, '\u00a0');
