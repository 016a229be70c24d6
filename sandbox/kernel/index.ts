export { formBody } from "./body.ts";
export { readCaller } from "./caller.ts";
export {
  compareNumbers,
  decimalsOf,
  digitsOf,
  isNumeric,
  type Numeric,
  readNumber,
  roundExact,
  writeJson,
} from "./exact-number.ts";
export { FolderInUse } from "./folder-lock.ts";
export * from "./html.ts";
export {
  asFields,
  bodyFields,
  type Fields,
  isFields,
  jsonBody,
  malformed,
  optionalList,
  optionalText,
  readBase64,
  refuseUnknown,
  requireText,
} from "./json-body.ts";
export * from "./letters.ts";
export * from "./loopback.ts";
export * from "./page.ts";
export * from "./server.ts";
export * from "./service.ts";
export * from "./store.ts";
export * from "./tokens.ts";
export { writeWhole } from "./whole-file.ts";
