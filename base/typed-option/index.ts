export { findTypedOption } from "./typed-option.ts";
