export type * from "./handle.ts";
