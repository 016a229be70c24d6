/**
 * Tells whether a text is a readable time, with one duration pattern shared by durations and
 * cycles. The lookaheads demand something after P and T, so "PT5M" fits, but "P" and "PT" don't.
 */
const duration = String.raw`P(?=.)(\d+Y)?(\d+M)?(\d+W)?(\d+D)?(T(?=.)(\d+H)?(\d+M)?(\d+(\.\d+)?S)?)?`;

const isDuration = new RegExp(`^${duration}$`);
const isCycle = new RegExp(`^R\\d*/${duration}$`);

/** How the three properties of a timer are written. */
export const timeForms = {
  timeduration: { title: "duration", example: "PT5M or P2D", fits: (text: string) => isDuration.test(text) },
  timedate: {
    title: "date",
    example: "2030-01-31T08:00:00Z",
    // Date.parse alone may accept looser spellings, depending on the engine.
    fits: (text: string) => /^\d{4}-/.test(text) && !Number.isNaN(Date.parse(text)),
  },
  timecycle: { title: "cycle", example: "R3/PT10H", fits: (text: string) => isCycle.test(text) },
};
