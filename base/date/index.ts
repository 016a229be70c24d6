export { formatDateTimes } from "./format-date-times.ts";
