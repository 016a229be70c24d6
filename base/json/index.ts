export * from "./json-readers.ts";
export { readBody } from "./read-body.ts";
