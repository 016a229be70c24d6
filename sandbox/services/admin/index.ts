export * from "./administration.ts";
export * from "./directory.ts";
export { regionAddress } from "./organizations.ts";
