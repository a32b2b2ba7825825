interface Note {
  /** Seconds after the beginning. */
  at: number;
  hertz: number;
}

/** The same notes with the same pause after each. */
const run = (pause: number, ...hertz: number[]): Note[] =>
  hertz.map((each, index) => ({ at: index * pause, hertz: each }));

/** Three rising bells, twice: heard over an oven, and not mistaken for a telephone. */
export const alarm: Note[] = [0, 0.8].flatMap((begin) =>
  run(0.16, 784, 988, 1319).map(({ at, hertz }) => ({ at: begin + at, hertz })),
);

/**
 * What somebody can choose in place of the alarm. The names last: they are stored, and mean the same in every language
 * of the register.
 */
export const tones: Readonly<Record<string, Note[]>> = {
  Solo: run(0, 988),
  Duo: run(0.35, 1175, 880),
  Trio: run(0.3, 659, 831, 988),
  Arpeggio: run(0.11, 523, 659, 784, 1047, 1319, 1568),
  Staccato: run(0.12, 1319, 1319, 1319, 1319),
  Tremolo: run(0.07, ...Array.from({ length: 14 }, (_, index) => (index % 2 ? 932 : 784))),
};
