export { type Load, Loader, type LoadState } from "./loader.ts";
export { repeatableImport } from "./repeatable-import.ts";
export { createTurns } from "./turns.ts";
