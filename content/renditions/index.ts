export * from "./rendition.ts";
