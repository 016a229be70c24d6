export * from "./blocks.ts";
export * from "./displacement.ts";
export * from "./grid-reference.ts";
export * from "./table-columns.ts";
