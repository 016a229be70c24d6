export { ExactNumber, exactNumber, parseExactJson, parseJsonText } from "./exact-number.ts";
export * from "./json-readers.ts";
export { readBody } from "./read-body.ts";
