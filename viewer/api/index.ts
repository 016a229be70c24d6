export { ViewerEntry } from "./entry.tsx";
export type * from "./handle.ts";
