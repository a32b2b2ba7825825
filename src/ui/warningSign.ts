/** Texts that warn may begin with a sign of their own. What shows them draws an icon in its place, like everywhere else. */
const SIGN = /^(?:⚠️|🚨) */u;

export const withoutSign = (text: string): string => text.replace(SIGN, '');
