export { formatDateTimes, formatDay, formatDue, formatLogTime, formatUtcTime } from "./format-date.ts";
export { formatDuration } from "./format-duration.ts";
export { gregorianYear } from "./gregorian-year.ts";
export { halfOfDay } from "./half-of-day.ts";
export {
  arrangeTime,
  dayOf,
  isIsoDate,
  isoTime,
  isWholeDay,
  localTime,
  readMoment,
  withOwnTime,
} from "./local-time.ts";
export { datePattern, formatTypedDate, readTypedDate } from "./typed-date.ts";
