/**
 * Tests whether the text of a timer property is a duration, a date or a cycle, with regular
 * expressions put together from shared pieces that carry no anchors of their own.
 */
const amount = String.raw`(\d+([.,]\d+)?)`;
/**
 * The lookaheads demand something after P and after T, so a bare "P" or "PT" is no duration.
 */
const duration = `P(?=.)(${amount}Y)?(${amount}M)?(${amount}W)?(${amount}D)?(T(?=.)(${amount}H)?(${amount}M)?(${amount}S)?)?`;
const date = String.raw`\d{4}-\d\d-\d\d(T\d\d:\d\d(:\d\d([.,]\d+)?)?(Z|[+-]\d\d:?\d\d)?)?`;

const isDuration = new RegExp(`^${duration}$`);
const isDate = new RegExp(`^${date}$`);
const isRepetition = new RegExp(`^R\\d*/((${date}|${duration})/)?(${duration}|${date})$`);
/** Five to seven fields of digits, names and signs. */
const isSchedule = /^([\d*?/,\-#LWA-Z]+\s+){4,6}[\d*?/,\-#LWA-Z]+$/i;

/** How the three properties of a timer are written. */
export const timeForms = {
  timeduration: {
    title: "duration",
    example: "PT5M or P2D",
    fits: (text: string) => isDuration.test(text),
  },
  timedate: {
    title: "date",
    example: "2030-01-31T08:00:00Z",
    // The pattern alone would accept a month 13.
    fits: (text: string) => isDate.test(text) && !Number.isNaN(Date.parse(text)),
  },
  timecycle: {
    title: "cycle",
    example: "R3/PT10H",
    fits: (text: string) => isRepetition.test(text) || isSchedule.test(text),
  },
} as const;
