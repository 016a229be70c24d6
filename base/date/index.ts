export { formatDateTimes, formatDay, formatUtcTime } from "./format-date.ts";
export { formatDuration } from "./format-duration.ts";
export { isIsoDate, isoTime, localTime, readMoment } from "./local-time.ts";
