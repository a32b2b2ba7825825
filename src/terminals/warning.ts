/** Marks a sentence about money that may have moved. */
export const warning = (sentence: string): string => `⚠️ ${sentence}`;
