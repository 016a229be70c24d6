export { formatDate, formatDateTimes, formatUtcTime } from "./format-date.ts";
export { isoTime, localTime } from "./local-time.ts";
