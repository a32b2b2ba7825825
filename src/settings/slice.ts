/** One subject of the settings: its values and what can be done with them. */
export type Slice<Part> = (set: (changes: Partial<Part>) => void, get: () => Part) => Part;
