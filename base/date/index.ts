export { formatDate, formatDateTimes } from "./format-date.ts";
export { isoTime, localTime } from "./local-time.ts";
