export * from "./date-parser.ts";
export * from "./dates.ts";
export * from "./number-values.ts";
export * from "./numbers.ts";
