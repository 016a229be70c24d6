export { formatDate, formatDateTimes, formatUtcTime } from "./format-date.ts";
export { isIsoDate, isoTime, localTime } from "./local-time.ts";
