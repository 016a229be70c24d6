export { BoundedRegExp } from "./bounded-regexp.ts";
export { escapePattern } from "./escape-pattern.ts";
