export { DataManager } from "./data-manager.ts";
export * from "./documents.ts";
export { ERDF } from "./erdf-parser.ts";
export { graft, serialize, XMLNS } from "./markup.ts";
export * from "./resource-manager.ts";
export * from "./triples.ts";
