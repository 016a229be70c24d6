export * from "./date-parser.ts";
export * from "./dates.ts";
export { cleanUpText, findPartValueByType, memoize, toLanguageTag } from "./intl.ts";
export * from "./number-values.ts";
export * from "./numbers.ts";
